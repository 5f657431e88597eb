#pragma once

#include <memory>
#include <string>
#include <vector>

namespace engine {

/// What a resource path or a bundle gives: shared by all that hold it, freed with its last holder.
class Asset {
public:
    explicit Asset(std::string name) : name(std::move(name)) {}
    virtual ~Asset() = default;
    Asset(const Asset&) = delete;
    Asset& operator=(const Asset&) = delete;

    const std::string name;
};

template <class T>
using AssetPtr = std::shared_ptr<T>;

class TextAsset : public Asset {
public:
    TextAsset(std::string name, std::vector<uint8_t> bytes) : Asset(std::move(name)), m_bytes(std::move(bytes)) {}

    /// A fresh copy for each reader, who may change it in place.
    std::vector<uint8_t> Bytes() const { return m_bytes; }

private:
    std::vector<uint8_t> m_bytes;
};

}  // namespace engine
