"""Pictures for surfaces that move: sheets of tiles that follow one another, and what repeats without a seam."""
import math

from pictures import png
from shapes import Mesh, Surface


def waves(x, y, time, rows):
    """From -1 to 1; repeats over 1 in every direction. Each row: waves to the side, upwards and in time, its shift."""
    return sum(math.sin(2 * math.pi * (a * x + b * y + c * time + shift)) / (i + 1) for i, (a, b, c, shift) in
               enumerate(rows)) / sum(1 / (i + 1) for i in range(len(rows)))


def flame(x, y, time):
    """How hot it is at a place of the tile, y upwards. The foot ends dark: it would shine into the tile below."""
    lean = 0.1 * y * waves(0, y, time, ((0, 1, -1, 0), (0, 2, -1, 0.3)))
    wide = 0.42 * (1 - y) ** 0.8 + 0.03
    shape = max(0, 1 - ((x - 0.5 + lean) / wide) ** 2)
    tongues = 0.35 * waves(x, y, time, ((2, 1, -1, 0), (3, -2, 2, 0.4), (5, 3, -3, 0.7)))
    return max(0, min(1, shape * (1 - y) * 1.6 + tongues * min(1, 4 * y) * shape)) * max(0, min(1, 12 * y - 0.2))


def flames(columns=4, rows=4, size=64):
    """The first tile in the upper left corner, the next ones to its right."""
    pixels, count = bytearray(), columns * rows
    for line in range(rows * size):
        for column in range(columns * size):
            tile = line // size * columns + column // size
            heat = flame((column % size + 0.5) / size, 1 - (line % size + 0.5) / size, tile / count)
            pixels += bytes((255, round(60 + 195 * heat**1.5), round(20 + 170 * heat**4), round(255 * heat**0.8)))
    return png(columns * size, rows * size, pixels)


def veil(size=128):
    pixels = bytearray()
    for line in range(size):
        for column in range(size):
            x, y = column / size, line / size
            light = waves(x, y, 0, ((1, 1, 0, 0), (2, -1, 0, 0.2), (-1, 3, 0, 0.6), (3, 2, 0, 0.1), (4, -5, 0, 0.5)))
            pixels += bytes((200, 235, 255, round(255 * max(0, min(1, 0.45 + light)) ** 1.5)))
    return png(size, size, pixels)


def band(sides=24):
    """The upright wall of a round room of radius 1 and height 1; a picture goes once around."""
    mesh = Mesh(Surface('Band', 'Effect/TilesAdditive', True, True, False))
    for y in (0, 1):
        for i in range(sides + 1):
            angle = 2 * math.pi * i / sides
            mesh.points.append((math.sin(angle), y, math.cos(angle)))
            mesh.uvs.append((i / sides, 1 - y))
    mesh.normals = [(x, 0, z) for x, _, z in mesh.points]
    mesh.colours = [(1, 1, 1, 1)] * len(mesh.points)
    mesh.binds = [{None: 1.0}] * len(mesh.points)
    above = sides + 1
    for i in range(sides):
        mesh.triangles += [(i, i + 1, i + above), (i + 1, i + 1 + above, i + above)]
    return mesh


def files():
    yield 'Textures/Flames.png', flames()
    yield 'Textures/Veil.png', veil()
