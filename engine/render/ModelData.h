#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/render/Gltf.h"
#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"
#include "engine/resource/AssetFile.h"

namespace engine {

/// All of a model's file that needs nothing of the game's state: made on any thread, then Model.cpp builds with it.
struct ModelData {
    /// Throws std::exception with what is wrong. The name is the file's path without extension.
    ModelData(const std::string& name, ByteView bytes, AssetSource& source);

    struct Picture {
        std::string shared;         // the resource path of one that lies beside the model
        AssetPtr<Texture> texture;  // else its own; none when it can't be had
        bool read = false;
    };

    std::string name;
    gltf::File file;                // without the animations and the bytes of pictures
    std::vector<Picture> pictures;  // those that surfaces show
    std::vector<AssetPtr<Clip>> clips;
    std::map<std::pair<int, int>, AssetPtr<Mesh>> meshes;  // by mesh and skin: with another skin it is another mesh
    std::vector<AssetPtr<Mesh>> inOrder;                   // as the nodes show them

private:
    /// The same names below one parent would make a path lead to the wrong node. Bones keep theirs: clips know them.
    void GiveNames();
    void ReadPicture(size_t number, AssetSource& source);
    void MakeMesh(const gltf::Node& node);
};

/// Of a node, from the file's root.
std::string PathOf(const gltf::File& file, int index);

}  // namespace engine
