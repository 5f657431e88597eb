"""Meshes of coloured triangles: tubes, balls, boxes and plates, each bound to one or more bones."""
import math
from dataclasses import dataclass

from turns import add, cross, dot, normal, scaled, sub, turned


@dataclass(frozen=True)
class Surface:
    name: str = 'Surface'
    shader: str = ''
    blended: bool = False
    both_sides: bool = False
    lit: bool = True


def rgb(text, alpha=1.0):
    return tuple(int(text[i : i + 2], 16) / 255 for i in (0, 2, 4)) + (alpha,)


def shade(colour, by):
    """Brighter above 1, darker below."""
    return tuple(min(x * by, 1.0) for x in colour[:3]) + colour[3:]


def _welded(points, colours, binds, triangles):
    """Corners that lie on one another become one, and what is no triangle any more goes."""
    places, kept = {}, []
    for i, (point, colour, bind) in enumerate(zip(points, colours, binds)):
        key = tuple(round(x, 5) + 0.0 for x in point), colour, repr(bind)
        if key not in places:
            places[key] = len(kept)
            kept.append(i)
    to = [places[tuple(round(x, 5) + 0.0 for x in p), c, repr(b)] for p, c, b in zip(points, colours, binds)]
    triangles = [tuple(to[i] for i in t) for t in triangles if len({to[i] for i in t}) == 3]
    return [points[i] for i in kept], [colours[i] for i in kept], [binds[i] for i in kept], triangles


class Mesh:
    def __init__(self, surface=Surface()):
        self.surface = surface
        self.points, self.normals, self.colours, self.binds, self.uvs, self.triangles = [], [], [], [], [], []

    def put(self, points, triangles, colours, binds=None, closed=True, flat=False):
        """Colours and bones are one for all, or one for each point. A closed shape turns its outside out by itself."""
        if not isinstance(colours, list):
            colours = [colours] * len(points)
        if not isinstance(binds, list):
            binds = [binds] * len(points)
        points, colours, binds, triangles = _welded(points, colours, binds, triangles)
        if closed:
            middle = scaled(tuple(map(sum, zip(*points))), 1 / len(points))
            size = sum(
                dot(sub(points[a], middle), cross(sub(points[b], middle), sub(points[c], middle)))
                for a, b, c in triangles
            )
            if size < 0:
                triangles = [(a, c, b) for a, b, c in triangles]
        if flat:
            order = [i for t in triangles for i in t]
            points, colours, binds = ([values[i] for i in order] for values in (points, colours, binds))
            triangles = [(i, i + 1, i + 2) for i in range(0, len(order), 3)]
        normals = [(0.0, 0.0, 0.0)] * len(points)
        for a, b, c in triangles:
            out = cross(sub(points[b], points[a]), sub(points[c], points[a]))
            for i in (a, b, c):
                normals[i] = add(normals[i], out)
        start = len(self.points)
        self.points += points
        self.normals += [normal(n) for n in normals]
        self.colours += colours
        self.binds += [bind if isinstance(bind, dict) else {bind: 1.0} for bind in binds]
        self.triangles += [(a + start, b + start, c + start) for a, b, c in triangles]

    def tube(self, rings, colour, sides=10, bind=None, ends=True, flat=False, along=None):
        """Through rings of (centre, radius or (radius to the side, radius ahead)[, bone or bones[, colour]]).

        They face from the first to the last one, or `along`.
        """
        points, colours, binds = [], [], []
        centres = [ring[0] for ring in rings]
        ahead = along or normal(sub(centres[-1], centres[0]))
        across = (1.0, 0.0, 0.0) if abs(ahead[0]) < 0.8 else (0.0, 0.0, 1.0)
        across = normal(sub(across, scaled(ahead, dot(across, ahead))))
        up = cross(across, ahead)
        if ends:
            rings = [(rings[0][0], 0) + rings[0][2:], *rings, (rings[-1][0], 0) + rings[-1][2:]]
        for ring in rings:
            wide, deep = ring[1] if isinstance(ring[1], tuple) else (ring[1], ring[1])
            for i in range(sides):
                angle = 2 * math.pi * i / sides
                points.append(
                    add(ring[0], add(scaled(across, wide * math.cos(angle)), scaled(up, deep * math.sin(angle))))
                )
            colours += [ring[3] if len(ring) > 3 else colour] * sides
            binds += [ring[2] if len(ring) > 2 and ring[2] else bind] * sides
        triangles = []
        for row in range(len(rings) - 1):
            for i in range(sides):
                a, b = row * sides + i, row * sides + (i + 1) % sides
                triangles += [(a, a + sides, b), (b, a + sides, b + sides)]
        self.put(points, triangles, colours, binds, flat=flat)

    def ball(self, centre, size, colour, bind=None, sides=10, rows=6, top=1.0, bottom=-1.0, flat=False):
        """`top` and `bottom` cut it off: 0 is its middle."""
        size = size if isinstance(size, tuple) else (size, size, size)
        low, high = math.asin(bottom), math.asin(top)
        rings = []
        for row in range(rows + 1):
            angle = low + (high - low) * row / rows
            rings.append(
                (
                    add(centre, (0, size[1] * math.sin(angle), 0)),
                    (max(size[0] * math.cos(angle), 0), max(size[2] * math.cos(angle), 0)),
                )
            )
        self.tube(rings, colour, sides, bind, ends=top < 1 or bottom > -1, flat=flat)

    def box(self, centre, size, colour, bind=None, rotation=None, taper=1.0):
        """`taper` is the width of its top."""
        points = []
        for y in (-0.5, 0.5):
            by = taper if y > 0 else 1.0
            for x, z in ((-0.5, -0.5), (0.5, -0.5), (0.5, 0.5), (-0.5, 0.5)):
                corner = (x * size[0] * by, y * size[1], z * size[2] * by)
                points.append(add(centre, turned(rotation, corner) if rotation else corner))
        sides = [(0, 1, 2), (0, 2, 3), (4, 6, 5), (4, 7, 6)]
        for i in range(4):
            j = (i + 1) % 4
            sides += [(i, i + 4, j), (j, i + 4, j + 4)]
        self.put(points, sides, colour, bind, flat=True)

    def plate(self, outline, thick, colour, bind=None, at=(0, 0, 0), rotation=None, edge=None):
        """A flat piece with that outline (x, y), thickest in its middle; convex as seen from there."""
        middle = scaled(tuple(map(sum, zip(*outline))), 1 / len(outline))
        points = [(x, y, 0.0) for x, y in outline] + [(*middle, thick / 2), (*middle, -thick / 2)]
        count = len(outline)
        triangles = []
        for i in range(count):
            j = (i + 1) % count
            triangles += [(i, j, count), (j, i, count + 1)]
        points = [add(at, turned(rotation, p) if rotation else p) for p in points]
        colours = [edge or colour] * count + [colour] * 2
        self.put(points, triangles, colours, bind, flat=True)

    def sheet(self, rows, colours, bind=None):
        """Rows of points, open: seen from where they run counter-clockwise, or from both sides."""
        count = len(rows[0])
        triangles = []
        for row in range(len(rows) - 1):
            for i in range(count - 1):
                a = row * count + i
                triangles += [(a, a + 1, a + count), (a + 1, a + count + 1, a + count)]
        self.put([p for row in rows for p in row], triangles, colours, bind, closed=False)

    def add(self, other, at=(0, 0, 0), rotation=(0, 0, 0, 1), size=1.0, bind=None):
        start = len(self.points)
        self.points += [add(at, turned(rotation, scaled(p, size))) for p in other.points]
        self.normals += [turned(rotation, n) for n in other.normals]
        self.colours += other.colours
        self.binds += [{bind: 1.0}] * len(other.points) if bind else other.binds
        self.triangles += [tuple(i + start for i in t) for t in other.triangles]


def blend(bone, other, share):
    return {bone: 1 - share, other: share}
