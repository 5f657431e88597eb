"""The land: flat where people meet, hills around, a worn path across."""
import math

from shapes import Mesh, Surface, rgb, shade
from turns import mix, smooth

GRASS, MEADOW, PATH, ROCK = rgb('74994a'), rgb('8fb958'), rgb('b89c71'), rgb('95928b')


def ripple(x, z):
    """From -1 to 1, without a visible pattern."""
    return (
        math.sin(x * 0.131 + 1.7 * math.sin(z * 0.071))
        + math.sin(z * 0.117 + 1.3 * math.sin(x * 0.093) + 2)
        + 0.5 * math.sin(x * 0.29 + z * 0.21 + 4)
    ) / 2.5


def path(x, z):
    """1 on it, 0 beside it."""
    middle = 3.2 * math.sin(z * 0.085 - 0.35) + 1.2 * math.sin(z * 0.21)
    return 1 - smooth((abs(x - middle) - 1.1 - 0.4 * math.sin(z * 0.6)) / 1.9)


POND = (5.5, 5)


def shore(x, z):
    """How far a place lies inside the pond's bed; below 0 outside."""
    x, z = x - POND[0], z - POND[1]
    bend = math.atan2(z, x)
    return 3.1 + 0.25 * math.sin(bend * 3 + 1) + 0.15 * math.sin(bend * 5) - math.hypot(x, z)


def meadow(x, z):
    """Height at a place of the first map."""
    away = math.hypot(x, z)
    high = (
        smooth((away - 11) / 26) * (5.0 + 2.6 * ripple(x, z) - 2.2 * math.exp(-((x / 9) ** 2)))
        + smooth((away - 34) / 22) * 4
    )
    high += 0.06 * math.sin(x * 0.7) * math.sin(z * 0.8) * smooth((away - 5) / 6)
    return max(high, 0.0) - 0.75 * smooth(shore(x, z) / 2.2)


def land(height, size=96, count=48, corner=(-48, -48), worn=path, fine=lambda x, z: False):
    """`height` tells how high it is at x and z; what is steep shows its rock. Squares where `fine` holds are made of 16."""
    step = size / count
    points, colours, uvs, known = [], [], [], {}

    def high(x, z):
        """The height. Along the edge of a coarse square it runs straight, or the sky would shine through beside it."""
        right, ahead = (x - corner[0]) % step, (z - corner[1]) % step
        if bool(right) == bool(ahead):
            return height(x, z)
        (x1, z1), part = (x - right, z - ahead), (right or ahead) / step
        x2, z2 = (x1 + step, z1) if right else (x1, z1 + step)
        beside = [((x1 + x2) / 2 + side * (z2 - z1) / 2, (z1 + z2) / 2 + side * (x2 - x1) / 2) for side in (-1, 1)]
        if all(fine(*middle) for middle in beside):
            return height(x, z)
        return height(x1, z1) * (1 - part) + height(x2, z2) * part

    def point(x, z):
        if (x, z) in known:
            return known[x, z]
        y = high(x, z)
        slope = math.hypot(height(x + 1, z) - y, height(x, z + 1) - y)
        colour = mix(GRASS, MEADOW, 0.5 + 0.5 * ripple(x * 2.3 + 20, z * 2.1))
        colour = mix(colour, ROCK, smooth((slope - 0.42) / 0.25))
        colour = mix(colour, PATH, 0.9 * max(worn(x, z), smooth(-y / 0.3)))
        points.append((-x, y, z))
        colours.append(shade(colour, 1 + 0.05 * math.sin(x * 1.9) * math.sin(z * 2.3)))
        uvs.append((x / 4, 1 - z / 4))
        return known.setdefault((x, z), len(points) - 1)

    triangles = []
    for row in range(count):
        for column in range(count):
            x, z = corner[0] + column * step, corner[1] + row * step
            parts = 4 if fine(x + step / 2, z + step / 2) else 1
            part = step / parts
            for i in range(parts * parts):
                left, near = x + i % parts * part, z + i // parts * part
                a, b = point(left, near), point(left + part, near)
                c, d = point(left, near + part), point(left + part, near + part)
                triangles += [(a, b, c), (b, d, c)] if (row + column + i) % 2 else [(a, b, d), (a, d, c)]
    mesh = Mesh(Surface('Ground'))
    mesh.put(points, triangles, colours, closed=False)
    if mesh.normals[0][1] < 0:
        mesh.normals = [tuple(-v for v in n) for n in mesh.normals]
        mesh.triangles = [(a, c, b) for a, b, c in mesh.triangles]
    mesh.uvs = uvs
    return mesh
