#pragma once

#include <lz4.h>
#include <recastnavigation/DetourTileCacheBuilder.h>

#include "engine/io/Bytes.h"
#include "engine/math/Math.h"

/// What those who write and read a mesh's file share.
namespace engine {

/// The file begins with the digest of what follows: this, and each tile as its size and its bytes.
struct SurfaceFile {
    static constexpr int32_t current = 0x314d564e;  // "NVM1"
    int32_t version = current;
    int32_t tiles = 0;
    float origin[3] = {};
};
constexpr size_t digestSize = 64;

/// How finely a mesh is cut, and who walks on it. Lengths are world units.
namespace walker {
constexpr float cell = 0.2f, cellHeight = 0.1f;
constexpr float radius = 0.35f, height = 1.8f, climb = 0.3f;
constexpr float slope = 25.84f;       // degrees, as for the grids: a normal of 0.9
constexpr int tile = 64;              // cells on a side
constexpr float outlineError = 1.3f;  // cells
}  // namespace walker

/// Packs a tile's cells: all heights, then all areas, then to which sides each one is open.
struct Lz4Layers final : dtTileCacheCompressor {
    int maxCompressedSize(int size) override { return LZ4_compressBound(size); }
    dtStatus compress(const unsigned char* from, int size, unsigned char* to, int most, int* written) override {
        *written = LZ4_compress_default(reinterpret_cast<const char*>(from), reinterpret_cast<char*>(to), size, most);
        return *written > 0 ? DT_SUCCESS : DT_FAILURE;
    }
    dtStatus decompress(const unsigned char* from, int size, unsigned char* to, int most, int* written) override {
        *written = LZ4_decompress_safe(reinterpret_cast<const char*>(from), reinterpret_cast<char*>(to), size, most);
        constexpr int cells = walker::tile * walker::tile;
        return *written == 3 * cells && EndsAtItsEdges(to + 2 * cells) ? DT_SUCCESS : DT_FAILURE;
    }

private:
    /// The library goes on wherever a cell is open, even out of the tile.
    static bool EndsAtItsEdges(const unsigned char* open) {
        constexpr int side = walker::tile, last = side - 1;
        for (int i = 0; i < side; ++i)
            if (open[i * side] & 1 || open[last * side + i] & 2 || open[i * side + last] & 4 || open[i] & 8)
                return false;
        return true;
    }
};

}  // namespace engine
