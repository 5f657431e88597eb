"""Shapes of light for what skills, buffs and places show. Each has one clip that plays by itself."""
import math


from shapes import Mesh, Surface, rgb
from things import moving, plain
from turns import smooth, turn

CLEAR = 0.002  # an alpha of 0 counts as none given
ADDED = Surface('Light', 'Effect/Additive', True, True, False)
LAID = Surface('Mark', 'Effect/Blended', True, True, False)


def ring(colour, inner, outer, surface=LAID, start=0.0, end=360.0, soft=0.35, strong=0.9, count=24, high=0.04):
    """Flat on the ground; less than a full turn makes a fan, an inner radius of 0 a disc."""
    mesh = Mesh(surface)
    rows, colours = [], []
    for radius, alpha in (
        (inner, CLEAR if inner else strong * 0.35),
        (inner + (outer - inner) * (1 - soft), strong * 0.6),
        (outer - (outer - inner) * 0.08, strong),
        (outer, CLEAR),
    ):
        angles = [math.radians(start + (end - start) * i / count) for i in range(count + 1)]
        rows.append([(radius * math.sin(a), high, radius * math.cos(a)) for a in angles])
        colours += [rgb(colour, alpha)] * (count + 1)
    mesh.sheet(rows, colours)
    return mesh


def box(colour, wide, long, surface=LAID):
    """A field ahead, from the origin."""
    mesh = Mesh(surface)
    xs, zs = (-wide / 2, -wide / 2 * 0.85, wide / 2 * 0.85, wide / 2), (0, 0.08 * long, 0.94 * long, long)
    mesh.sheet(
        [[(x, 0.04, z) for x in xs] for z in zs],
        [rgb(colour, 0.85 if x in (0, 3) or z in (0, 3) else 0.4) for z in range(4) for x in range(4)],
    )
    return mesh


def pillar(colour, radius, high, strong=0.7, surface=ADDED, wide=1.0, sides=16):
    """Fades on its way up."""
    mesh = Mesh(surface)
    rows = [
        [
            (radius * by * math.cos(2 * math.pi * i / sides), y * high, radius * by * math.sin(2 * math.pi * i / sides))
            for i in range(sides + 1)
        ]
        for y, by in ((0, 1), (0.35, 1 + (wide - 1) * 0.35), (1, wide))
    ]
    mesh.sheet(rows, [rgb(colour, alpha) for alpha in (strong, strong * 0.45, CLEAR) for _ in range(sides + 1)])
    return mesh


def burst(colour, count, radius, lift=0.0, size=0.12, flat=False):
    """Rays that part from the middle."""
    mesh = Mesh(ADDED)
    for i in range(count):
        angle, up = i * 2.39996, 0.0 if flat else 1 - 2 * (i + 0.5) / count
        around = math.sqrt(1 - up * up)
        out = (around * math.cos(angle), up, around * math.sin(angle))
        side = (-math.sin(angle) * size, 0, math.cos(angle) * size)
        base, tip = [tuple(v * by for v in out) for by in (radius * 0.2, radius)]
        middle = tuple((a + b) / 2 for a, b in zip(base, tip))
        points = [base, tuple(m + s for m, s in zip(middle, side)), tip, tuple(m - s for m, s in zip(middle, side))]
        mesh.put(
            [(x, y + lift, z) for x, y, z in points],
            [(0, 1, 2), (0, 2, 3)],
            [rgb('ffffff', 0.9), rgb(colour, 0.5), rgb(colour, CLEAR), rgb(colour, 0.5)],
            closed=False,
        )
    return mesh


def stars(colour, count, radius, high, size=0.09):
    mesh = Mesh(ADDED)
    for i in range(count):
        angle = 2 * math.pi * i / count
        x, z = radius * math.cos(angle), radius * math.sin(angle)
        for turned in (0, 1):
            points = []
            for k in range(10):
                far = size if k % 2 == 0 else size * 0.42
                a, b = far * math.sin(k * math.pi / 5), far * math.cos(k * math.pi / 5)
                points.append((x + (a if turned else 0), high + b, z + (0 if turned else a)))
            mesh.put(
                [(x, high, z), *points],
                [(0, k + 1, (k + 1) % 10 + 1) for k in range(10)],
                [rgb('ffffff', 0.95)] + [rgb(colour, 0.8)] * 10,
                closed=False,
            )
    return mesh


def shell(colour, radius, high, strong=0.45):
    """A ball around a body, brightest at its rim below."""
    mesh, rows, colours = Mesh(ADDED), [], []
    for row in range(7):
        angle = math.pi * (row / 6 - 0.5)
        around = radius * math.cos(angle)
        rows.append(
            [
                (
                    around * math.cos(2 * math.pi * i / 14),
                    high + radius * 1.15 * math.sin(angle),
                    around * math.sin(2 * math.pi * i / 14),
                )
                for i in range(15)
            ]
        )
        colours += [rgb(colour, strong * (1 - 0.11 * row) * (0.6 if i % 2 else 1)) for i in range(15)]
    mesh.sheet(rows, colours)
    return mesh


def slash(colour, radius=1.9, high=1.0):
    mesh, rows, colours = Mesh(ADDED), [], []
    for depth, alpha in ((0.45, CLEAR), (0.85, 0.5), (1.0, 0.95)):
        line = []
        for i in range(13):
            part = i / 12
            angle = math.radians(-70 + 140 * part)
            far = radius * (1 - (1 - depth) * math.sin(math.pi * part))
            line.append((far * math.sin(angle), high + 0.25 * (part - 0.5), far * math.cos(angle)))
            colours.append(rgb(colour, max(alpha * math.sin(math.pi * part), CLEAR)))
        rows.append(line)
    mesh.sheet(rows, colours)
    return mesh


def arrow(colour, wide=0.5, long=1.2):
    mesh = Mesh(LAID)
    points = [
        (0, 0.05, long),
        (wide, 0.05, long * 0.45),
        (wide * 0.4, 0.05, long * 0.5),
        (wide * 0.3, 0.05, 0),
        (-wide * 0.3, 0.05, 0),
        (-wide * 0.4, 0.05, long * 0.5),
        (-wide, 0.05, long * 0.45),
    ]
    mesh.put(
        points,
        [(0, 1, 2), (0, 2, 5), (0, 5, 6), (2, 3, 4), (2, 4, 5)],
        [rgb(colour, alpha) for alpha in (0.95, 0.8, 0.8, 0.1, 0.1, 0.8, 0.8)],
        closed=False,
    )
    return mesh


def dart(colour):
    """Flies ahead with a tail of light."""
    mesh = Mesh(ADDED)
    for turned in (0, 1):
        points = [(0, 0, 0.35), (0.09, 0, 0.1), (0, 0, -0.9), (-0.09, 0, 0.1)]
        mesh.put(
            [(y, x, z) if turned else (x, y, z) for x, y, z in points],
            [(0, 1, 3), (1, 2, 3)],
            [rgb('ffffff', 1.0), rgb(colour, 0.8), rgb(colour, CLEAR), rgb(colour, 0.8)],
            closed=False,
        )
    return mesh


def warning(edge, filling):
    return [plain('edge', edge), plain('liquan', filling)], []


def spinning(*meshes, seconds=4.0):
    """For as long as it is there; every second part the other way."""
    nodes = [plain(f'Part{i + 1}', mesh) for i, mesh in enumerate(meshes)]
    turns = {node.name: (lambda part, s=-1 if i % 2 else 1: (0, s * 360 * part, 0)) for i, node in enumerate(nodes)}
    return nodes, [moving('stand', seconds, '', turns)]


def flash(*meshes, seconds=0.8, start=0.3, end=1.2, rise=0.0):
    """Once: it grows, then it is gone."""
    nodes = [plain(f'Part{i + 1}', mesh) for i, mesh in enumerate(meshes)]

    def size(part):
        by = (start + (end - start) * (1 - (1 - part) ** 2)) * (
            1 if part < 0.75 else max(1 - smooth((part - 0.75) / 0.25), 0.001)
        )
        return by, by, by

    places = {node.name: (lambda part: (0, rise * part, 0)) for node in nodes} if rise else None
    return nodes, [moving('play', seconds, '', None, places, {node.name: size for node in nodes}, loop=False, count=10)]


def formation(colour, light):
    """The circle under a player's feet."""
    nodes, clips = spinning(ring(colour, 1.15, 1.45), stars(light, 8, 1.0, 0.1, 0.1), ring(light, 0.55, 0.7), seconds=8)
    return nodes, clips


# What is laid on the ground, hung on a body or left behind, by name.
SHAPES = {
    'Select': lambda: spinning(ring('ff6a4d', 0.62, 0.85), seconds=3),
    'SelectFriend': lambda: spinning(ring('63e07a', 0.62, 0.85), seconds=3),
    'Formation': lambda: formation('7a8cff', 'ffe58a'),
    'FormationFire': lambda: formation('ff7a4d', 'ffd86b'),
    'Stars': lambda: spinning(stars('ffd84d', 5, 0.32, 0.15), seconds=1.4),
    'Rising': lambda: flash(ring('ffe58a', 0.7, 1.0), pillar('ffd86b', 0.8, 2.6), seconds=1.4, start=0.5, end=1.1),
    'Healing': lambda: flash(ring('8df09a', 0.6, 0.9), pillar('63e07a', 0.7, 2.2), seconds=1.2, start=0.6, end=1.05),
    'Dust': lambda: flash(burst('e8d6b4', 12, 1.3, 0.1, flat=True), ring('e8d6b4', 0.6, 1.1), seconds=0.7),
    'Hit': lambda: flash(burst('ffb84d', 12, 0.7), seconds=0.35),
    'Blood': lambda: flash(burst('ff5a4d', 9, 0.55), seconds=0.4),
    'Explosion': lambda: flash(
        burst('ff8a3d', 20, 2.4, 0.4, 0.25), ring('ffb84d', 1.4, 2.2), seconds=0.9, start=0.15, end=1.1
    ),
    'Slash': lambda: flash(slash('bfe4ff'), seconds=0.35, start=0.85, end=1.05),
    'Arrow': lambda: ([plain('Part1', dart('bfe4ff'))], []),
    'Fireball': lambda: spinning(burst('ff7a2d', 14, 0.42, 0.0, 0.12), seconds=0.6),
    'Shield': lambda: spinning(shell('7fc6ff', 1.0, 1.0), seconds=6),
    'FireRing': lambda: flash(
        ring('ff7a2d', 2.6, 3.6), pillar('ff9a3d', 3.2, 1.1, wide=1.1, sides=24), seconds=1.0, start=0.2, end=1.1
    ),
    'Lightning': lambda: flash(
        pillar('a8d8ff', 0.16, 6.0, 1.0), burst('dff2ff', 10, 1.1, 0.1, flat=True), seconds=0.4, start=0.9, end=1.1
    ),
    'AreaFriend': lambda: spinning(ring('63e07a', 0.86, 1.0, strong=0.8, count=36), seconds=12),
    'AreaEnemy': lambda: spinning(ring('ff5a4d', 0.86, 1.0, strong=0.8, count=36), seconds=12),
    # Their children have the names that the warnings of skills look for: "liquan" fills it while time runs.
    **{
        'WarnRound'
        + name: (
            lambda c=colour, r=radius: warning(
                ring(c, 0.3 * r, r, soft=0.2, count=32), ring(c, 0, r, strong=0.5, count=32)
            )
        )
        for name, colour, radius in (('', 'ff4a3d', 0.5), ('Blue', '4d9bff', 0.42))
    },
    **{
        'WarnFan'
        + name: (
            lambda c=colour: warning(
                ring(c, 0.3, 1, start=-45, end=45, soft=0.2), ring(c, 0, 1, start=-45, end=45, strong=0.5)
            )
        )
        for name, colour in (('', 'ff4a3d'), ('Blue', '4d9bff'))
    },
    **{
        'WarnBox' + name: (lambda c=colour: warning(box(c, 1, 1), box(c, 1, 0.06)))
        for name, colour in (('', 'ff4a3d'), ('Blue', '4d9bff'))
    },
    **{
        'Quality'
        + str(i): (lambda c=colour: spinning(pillar(c, 0.12, 1.6, 0.8, wide=1.8), ring(c, 0.25, 0.42), seconds=3))
        for i, colour in enumerate(('63e07a', '4d9bff', 'b06bff', 'ffa04d', 'ff8ac9', 'ff4a3d', 'fff0a8'))
    },
    **{
        'Bonus' + name: (lambda c=colour: spinning(stars(c, 3, 0.18, 0.7, 0.12), shell(c, 0.35, 0.7, 0.6), seconds=2))
        for name, colour in (('Strength', 'ff7a4d'), ('Magic', '7a8cff'), ('Speed', '8df09a'))
    },
    'Pointer': lambda: ([plain('Part1', arrow('ffd84d'))], []),
    'Footprint': lambda: flash(ring('bfe4ff', 0.05, 0.22, count=12), seconds=1.8, start=0.7, end=1.3),
    'Trail': lambda: spinning(stars('bfe4ff', 4, 0.3, 0.3, 0.06), seconds=1.0),
    'Halo': lambda: halo('ffe58a'),
    'Aura': lambda: spinning(
        ring('b06bff', 0.75, 0.95), stars('e8c8ff', 6, 0.85, 0.5, 0.07), stars('b06bff', 4, 0.7, 1.5, 0.06), seconds=5
    ),
    'LightWall': lambda: ([plain('Part1', light_wall())], []),
}


def halo(colour):
    """Stands behind the head and turns."""
    mesh = Mesh(ADDED)
    mesh.add(ring(colour, 0.3, 0.42, ADDED, high=0), rotation=turn(x=90))
    mesh.add(burst(colour, 12, 0.62, flat=True, size=0.04), rotation=turn(x=90))
    return [plain('Part1', mesh, (0, 1.68, -0.22))], [moving('stand', 8.0, 'Part1', lambda part: (0, 0, 360 * part))]


def light_wall():
    """Closes a way that is four wide."""
    mesh = Mesh(ADDED)
    rows = [[(-2 + 0.5 * i, y, 0) for i in range(9)] for y in (0, 1.2, 2.8)]
    mesh.sheet(rows, [rgb('7fc6ff', alpha * (1 if i % 2 else 0.6)) for alpha in (0.8, 0.4, CLEAR) for i in range(9)])
    return mesh
