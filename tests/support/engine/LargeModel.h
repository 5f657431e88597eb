/*
 * Builds a square grid of corners, joins them into triangles and packs all numbers into one binary
 * file, which the glTF text then describes piece by piece. The order in which the lists are packed
 * gives the buffer views their numbers, and the accessors in the text rely on it: places 0,
 * normals 1, texture coordinates 2, indices 3. The picture is made from a fixed seed, so each run
 * writes the same pixels.
 */
#pragma once

#include <cstring>
#include <string>

#include "engine/io/Files.h"
#include "engine/io/Png.h"

/// Writes "Large.gltf" with its numbers and its picture "Skin.png" into a folder: a hilly field of 20,000 triangles and
/// 1024 x 1024 pixels, as players and bosses have them. It has two triangles for each square of a side.
inline void WriteLargeModel(const std::string& folder, int side = 100) {
    // A side of 100 has 101 * 101 = 10,201 corners. The side is also a divisor below and must be
    // at least 1.
    constexpr int pixels = 1024;
    const int across = side + 1, corners = across * across;
    std::vector<float> places, normals, uvs;
    std::vector<uint32_t> triangles;
    for (int i = 0; i < corners; ++i) {
        const auto length = static_cast<float>(side);
        auto x = static_cast<float>(i % across) / length, z = static_cast<float>(i / across) / length;
        places.insert(places.end(), {x * 4 - 2, static_cast<float>(i % 7) * 0.02f, z * 4 - 2});
        normals.insert(normals.end(), {0, 1, 0});
        uvs.insert(uvs.end(), {x, z});
    }
    for (int z = 0; z < side; ++z)
        for (int x = 0; x < side; ++x) {
            // For side 100 the first square has the corners 0, 1, 101 and 102 and gives the
            // triangles 0, 101, 1 and 1, 101, 102. Both wind so that they face up, as the normals
            // do.
            auto a = static_cast<uint32_t>(z * across + x), b = a + 1, c = a + static_cast<uint32_t>(across), d = c + 1;
            triangles.insert(triangles.end(), {a, c, b, b, c, d});
        }
    engine::Bytes numbers;
    std::string views;
    // Appends a list's raw bytes and notes where they lie. All elements are four bytes wide, so
    // every start is a multiple of four, as glTF asks for floats and 32-bit indices.
    auto add = [&](const auto& list) {
        size_t start = numbers.size(), size = list.size() * sizeof(list[0]);
        numbers.resize(start + size);
        std::memcpy(&numbers[start], list.data(), size);
        views += std::string(views.empty() ? "" : ", ") + R"({"buffer": 0, "byteOffset": )" + std::to_string(start) +
                 R"(, "byteLength": )" + std::to_string(size) + "}";
    };
    add(places), add(normals), add(uvs), add(triangles);
    std::string count = std::to_string(corners);
    engine::files::Write(folder + "/Large.bin", numbers, false);
    engine::files::WriteText(folder + "/Large.gltf", R"({"asset": {"version": "2.0"}, "scene": 0,
        "scenes": [{"nodes": [0]}], "nodes": [{"name": "field", "mesh": 0}],
        "meshes": [{"name": "field", "primitives": [{"material": 0, "indices": 3,
            "attributes": {"POSITION": 0, "NORMAL": 1, "TEXCOORD_0": 2}}]}],
        "materials": [{"name": "skin", "pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}}],
        "textures": [{"source": 0}], "images": [{"uri": "Skin.png"}], "accessors": [
            {"bufferView": 0, "componentType": 5126, "type": "VEC3", "count": )" +
                                                         count + R"(},
            {"bufferView": 1, "componentType": 5126, "type": "VEC3", "count": )" +
                                                         count + R"(},
            {"bufferView": 2, "componentType": 5126, "type": "VEC2", "count": )" +
                                                         count + R"(},
            {"bufferView": 3, "componentType": 5125, "type": "SCALAR", "count": )" +
                                                         std::to_string(triangles.size()) + R"(}],
        "bufferViews": [)" + views + R"(], "buffers": [{"uri": "Large.bin", "byteLength": )" +
                                                         std::to_string(numbers.size()) + "}]}");
    engine::PngImage skin{pixels, pixels, engine::Bytes(size_t{4} * pixels * pixels)};
    // Painted surfaces have grain, which no packing takes away.
    uint32_t grain = 1;
    for (size_t i = 0; i < skin.pixels.size(); i += 4) {
        // Unsigned overflow wraps and is wanted here. The top four bits vary green from 100 to
        // 115, the next four blue from 80 to 95; the first pixel gets 103 and 92.
        grain = grain * 1664525 + 1013904223;
        skin.pixels[i] = 255, skin.pixels[i + 1] = static_cast<uint8_t>(100 + (grain >> 28));
        skin.pixels[i + 2] = static_cast<uint8_t>(80 + (grain >> 24 & 15)), skin.pixels[i + 3] = 255;
    }
    engine::files::Write(folder + "/Skin.png", engine::EncodePng(skin), false);
}
