#pragma once

#include <nlohmann/json.hpp>

#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/math/Math.h"
#include "engine/render/Gltf.h"

/// The parts that a glTF file is made of, each checked before it is used. For Gltf.cpp.
namespace engine::gltf {

using Json = nlohmann::json;

/// The file is sound, but the engine can't show this part of it.
struct CantShow : std::runtime_error {
    using std::runtime_error::runtime_error;
};

[[noreturn]] void Fail(const std::string& what);

/// A whole number that fits an int; `otherwise` when the object lacks it.
int Whole(const Json& object, const char* name, int otherwise = -1);
float Number(const Json& object, const char* name, float otherwise);
std::string Text(const Json& object, const char* name);
/// The member, or an empty value to look into.
const Json& Member(const Json& object, const char* name);

class Document {
public:
    Document(std::span<const uint8_t> bytes, const std::string& folder, const FileReader& files);

    const Json& Root() const { return m_json; }
    /// The top list of that name; empty when the file has none.
    const Json& List(const char* name) const;
    const Json& Item(const char* list, int index) const;
    std::span<const uint8_t> View(int index) const;

    /// Up to four numbers each; missing ones are `rest`. Whole numbers that stand for fractions become fractions.
    std::vector<Vec4> Vectors(int accessor, float rest = 0) const;
    std::vector<Mat4> Matrices(int accessor) const;
    std::vector<uint32_t> Indices(int accessor) const;

private:
    struct Numbers {
        size_t each = 1;  // of one element
        std::vector<double> list;
    };
    Numbers Read(int accessor) const;
    void ReadBuffers(std::span<const uint8_t> binary, const std::string& folder, const FileReader& files);

    Json m_json;
    std::vector<std::vector<uint8_t>> m_buffers;
};

/// The bytes of a "data:" address; none for any other.
std::optional<std::vector<uint8_t>> DataOf(const std::string& address);

}  // namespace engine::gltf
