#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/core/SceneObject.h"
#include "engine/core/Values.h"

/// Trees of scene objects out of files and out of other trees. The form of a file is told in engine/README.md.
namespace engine {

/// A tree that is there to be copied: it can be read, runs no hook and is found by no search.
class Template : public Asset {
public:
    Template(std::string name, SceneObject& root) : Asset(std::move(name)), m_root(&root) {}
    ~Template() override { delete m_root; }

    SceneObject& Root() const { return *m_root; }

private:
    SceneObject* m_root;
};

SceneObject& CopyTree(const SceneObject& original, Node* parent);

/// Gives the asset that a field names, or null.
using AssetFinder = std::function<AssetPtr<Asset>(const std::string& path, const std::type_info& kind)>;

/// The text of a scene or template. Any thread; throws std::runtime_error when it is no such file at all.
Json ParseTree(const std::string& name, std::string_view text);

/// What is wrong with an object, component or field is logged with file, object and field; the rest is built.
/// Throws std::runtime_error when the text is no such file at all.
AssetPtr<Template> ReadTemplate(const std::string& name, std::string_view text, const AssetFinder& assets);
/// The same out of what such a text says.
AssetPtr<Template> MakeTemplate(const std::string& name, const Json& json, const AssetFinder& assets);
/// Builds a scene's objects into the world.
void BuildScene(const std::string& name, std::string_view text, const AssetFinder& assets);
void MakeScene(const std::string& name, const Json& json, const AssetFinder& assets);

}  // namespace engine
