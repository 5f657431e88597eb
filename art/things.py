"""What is carried, worn, opened, gathered or built."""
import math
import random

from gltf import Clip, Node
from people import smooth, wave
from shapes import Mesh, Surface, rgb, shade
from turns import add, turn

WOOD, DARK_WOOD, STONE, STEEL, GOLD = rgb('a5713f'), rgb('6b4630'), rgb('a8a59d'), rgb('cfd8e4'), rgb('e8bf5c')


def plain(name, mesh, at=(0, 0, 0), *children):
    return Node(name, at, list(children), mesh)


def moving(name, seconds, node, turns=None, places=None, sizes=None, loop=True, count=8):
    """A clip for one or more nodes: functions of the part from 0 to 1, by node."""
    moments = [i / count for i in range(count + 1)]
    tracks = {}
    for path, values in (('rotation', turns), ('translation', places), ('scale', sizes)):
        for other, at in (values if isinstance(values, dict) else {node: values} if values else {}).items():
            tracks[(other, path)] = [turn(*at(part)) if path == 'rotation' else at(part) for part in moments]
    return Clip(name, [part * seconds for part in moments], tracks, loop)


STAR, NIGHT = rgb('9fe8ff'), rgb('5a3fa8')  # special weapons

# In the hand: the grip lies at the origin, the blade points ahead.


def sword(blade=STEEL, guard=GOLD, long=1.0, wide=0.045):
    mesh = Mesh()
    mesh.tube([((0, 0, -0.1), 0.022), ((0, 0, 0.13), 0.02)], DARK_WOOD, 6)
    mesh.ball((0, 0, -0.11), 0.032, guard, sides=6, rows=4)
    mesh.box((0, 0, 0.145), (0.22, 0.04, 0.04), guard)
    mesh.plate(
        [(-wide, 0.16), (wide, 0.16), (wide * 0.85, long * 0.85), (0, long), (-wide * 0.85, long * 0.85)],
        0.03,
        blade,
        rotation=turn(x=90),
        edge=shade(blade, 1.15),
    )
    return mesh


def fang():
    mesh = sword(rgb('f4ecd8'), rgb('7a2338'), 1.15, 0.07)
    for i in range(4):
        mesh.tube([((0.05, 0, 0.32 + i * 0.17), 0.02), ((0.12, 0, 0.28 + i * 0.17), 0.002)], rgb('e6d6b4'), 4)
    return mesh


def bow(wood=WOOD, grip=DARK_WOOD, thick=1.0):
    mesh = Mesh()
    curve = [
        ((0, 0.62 * s, -0.1 + 0.28 * (1 - s * s) ** 0.5), (0.012 + 0.014 * (1 - abs(s))) * thick)
        for s in (-1, -0.8, -0.45, 0, 0.45, 0.8, 1)
    ]
    mesh.tube(curve, wood, 6)
    mesh.tube([((0, -0.1, 0.18), 0.032), ((0, 0.1, 0.18), 0.032)], grip, 6)
    mesh.tube([((0, -0.62, -0.1), 0.005), ((0, 0.62, -0.1), 0.005)], rgb('f4ecd8'), 4)
    return mesh


def staff(wood=WOOD, gem=rgb('7fd8ff'), large=1.0):
    mesh = Mesh()
    mesh.tube([((0, 0, -0.75), 0.02), ((0, 0, 0.75), 0.026)], wood, 6)
    for i in range(3):
        angle = i * 2 * math.pi / 3
        side = (math.cos(angle), math.sin(angle))
        mesh.tube(
            [
                ((0, 0, 0.72), 0.02),
                ((side[0] * 0.1, side[1] * 0.1, 0.84), 0.018),
                ((side[0] * 0.05, side[1] * 0.05, 1.0), 0.004),
            ],
            GOLD,
            5,
        )
    mesh.ball((0, 0, 0.88), 0.065 * large, gem, sides=8, rows=5)
    return mesh


def pair(blade=rgb('d6dfec'), guard=rgb('b23a48'), long=0.75, wide=0.05):
    """Both hands' weapons come as one model."""
    return [
        plain('DM_R_wuqi01', sword(blade, guard, long, wide), (-0.3, 0, 0)),
        plain('DM_L_wuqi01', sword(blade, guard, long, wide), (0.3, 0, 0)),
    ]


def wings(light, dark, feathers=6, long=0.95):
    """On the back: they fold while standing and beat while running."""
    nodes = []
    for side, s in (('L', 1), ('R', -1)):
        mesh = Mesh()
        mesh.tube(
            [((0, 0, 0), 0.035), ((s * 0.3, 0.2, -0.06), 0.03), ((s * 0.62, 0.3, -0.1), 0.014)], shade(light, 0.92), 6
        )
        for i in range(feathers):
            part = i / (feathers - 1)
            size = long * (0.5 + 0.5 * part)
            mesh.plate(
                [(-0.07, -0.1), (0, 0.02), (0.07, -0.1), (0.075, -size * 0.7), (0, -size), (-0.075, -size * 0.7)],
                0.02,
                light,
                at=(s * (0.04 + 0.56 * part), 0.03 + 0.26 * part, -0.03 - 0.06 * part - 0.004 * i),
                edge=dark,
                rotation=turn(x=8, z=s * (8 + 62 * part)),
            )
        nodes.append(plain('Wing_' + side, mesh, (s * 0.05, 0.05, -0.03)))

    def beat(open_, deep):
        return {
            'Wing_L': lambda part: (0, open_ + deep * wave(part), -deep * 0.4 * wave(part)),
            'Wing_R': lambda part: (0, -open_ - deep * wave(part), deep * 0.4 * wave(part)),
        }

    clips = [moving('stand', 2.0, '', beat(26, 8)), moving('run', 0.8, '', beat(8, 30))]
    return nodes, clips


def floating(name, mesh):
    """Hovers beside its owner, with sparks around it."""
    ring = Mesh()
    for i in range(3):
        angle = i * 2 * math.pi / 3
        ring.ball((0.3 * math.cos(angle), 0.2, 0.3 * math.sin(angle)), 0.035, rgb('ffe58a'), sides=6, rows=4)
    body = plain(name, mesh, (0, 1.2, 0), plain('Sparks', ring))
    bob = {name: lambda part: (0, 1.2 + 0.06 * wave(part), 0)}
    return [body, Node('E_top', (0, 1.9, 0))], [
        moving('stand', 2.4, '', {'Sparks': lambda part: (0, 360 * part, 0)}, bob),
        moving('run', 1.2, '', {'Sparks': lambda part: (0, 360 * part, 0), name: lambda part: (18, 0, 0)}, bob),
        moving(
            'idle',
            1.8,
            '',
            {'Sparks': lambda part: (0, 720 * part, 0), name: lambda part: (0, 360 * smooth(part), 0)},
            bob,
            loop=False,
            count=16,
        ),
    ]


def gourd():
    mesh = Mesh()
    jade = rgb('58c79a')
    mesh.ball((0, 0.12, 0), 0.14, jade, sides=10, rows=6)
    mesh.ball((0, 0.32, 0), 0.095, shade(jade, 1.1), sides=10, rows=5)
    mesh.tube([((0, 0.4, 0), 0.03), ((0.02, 0.47, 0), 0.022)], WOOD, 6)
    mesh.tube([((0, 0.215, 0), 0.1), ((0, 0.25, 0), 0.1)], rgb('d8433f'), 10)
    return floating('Gourd', mesh)


def fan():
    mesh = Mesh()
    silk = rgb('e8622f')
    for i in range(9):
        blade = [(-0.025, 0), (0.025, 0), (0.075, 0.36), (0, 0.42), (-0.075, 0.36)]
        colour = shade(silk, 1.15 if i % 2 else 0.9)
        mesh.plate(blade, 0.02, colour, rotation=turn(z=15 * (i - 4)), edge=rgb('ffd27a'))
    mesh.ball((0, 0, 0), 0.045, rgb('ffd27a'), sides=8, rows=5)
    mesh.tube([((0, -0.03, 0), 0.012), ((0, -0.2, 0), 0.03)], rgb('d8433f'), 6)
    return floating('Fan', mesh)


# In the world: they stand on the ground at the origin.


def plant():
    mesh = Mesh()
    leaf, bud = rgb('5fae4e'), rgb('cfe3ff')
    for i in range(7):
        angle = i * 360 / 7
        mesh.plate(
            [(-0.06, 0.05), (0, 0), (0.06, 0.05), (0.09, 0.3), (0, 0.55), (-0.09, 0.3)],
            0.03,
            shade(leaf, 0.9 + 0.03 * i),
            rotation=turn(x=38, y=angle),
            edge=shade(leaf, 0.75),
        )
    mesh.tube([((0, 0, 0), 0.02), ((0.02, 0.5, 0), 0.012)], shade(leaf, 0.8), 5)
    for i in range(5):
        angle = i * 2 * math.pi / 5
        mesh.ball(
            (0.02 + 0.07 * math.cos(angle), 0.55, 0.07 * math.sin(angle)), (0.05, 0.03, 0.05), bud, sides=6, rows=3
        )
    mesh.ball((0.02, 0.57, 0), 0.035, rgb('ffd86b'), sides=6, rows=4)
    return mesh


def ore():
    mesh = rock(7, 0.45)
    for x, z, high, lean in ((0, 0.1, 0.75, 0), (0.25, 0, 0.5, -24), (-0.25, 0.05, 0.55, 20), (0.05, -0.22, 0.45, 8)):
        mesh.tube(
            [((x, 0.1, z), 0.09), ((x - lean * 0.004, high * 0.7, z), 0.085), ((x - lean * 0.006, high, z), 0.005)],
            rgb('7fc6f2'),
            5,
            flat=True,
        )
    return mesh


def crate(size=0.9):
    mesh = Mesh()
    half = size / 2
    mesh.box((0, half, 0), (size * 0.94,) * 3, WOOD)
    for x in (-half, half):
        for z in (-half, half):
            mesh.box((x * 0.95, half, z * 0.95), (0.1, size, 0.1), DARK_WOOD)
        for y in (0.05, size - 0.05):
            mesh.box((x * 0.95, y, 0), (0.1, 0.1, size), DARK_WOOD)
            mesh.box((0, y, x * 0.95), (size, 0.1, 0.1), DARK_WOOD)
    for s in (1, -1):
        mesh.box((0, half, s * half * 0.97), (0.09, size * 1.15, 0.05), DARK_WOOD, rotation=turn(z=45))
    return mesh


def crate_pieces(size=0.9):
    """The same crate in eight pieces, each with a bone of its own that physics can throw."""
    mesh, bones, part = Mesh(), [], size / 4
    for i in range(8):
        at = tuple((part if i >> axis & 1 else -part) + (size / 2 if axis == 1 else 0) for axis in range(3))
        bones.append(Node(f'Piece{i + 1}', at))
        mesh.box(at, (size * 0.48,) * 3, shade(WOOD, 0.8 + 0.05 * (i % 4)), bones[-1].name)
        mesh.box(add(at, (0, 0, part * (1 if i >> 2 & 1 else -1))), (size * 0.49, 0.1, 0.05), DARK_WOOD, bones[-1].name)
    return mesh, bones


def coins():
    mesh, luck = Mesh(), random.Random(4)
    for i in range(11):
        x, z = luck.uniform(-0.16, 0.16), luck.uniform(-0.16, 0.16)
        y = 0.02 + 0.022 * (i // 3)
        mesh.tube([((x, y, z), 0.07), ((x + 0.004, y + 0.02, z), 0.07)], shade(GOLD, luck.uniform(0.92, 1.08)), 8)
    return mesh


def barrel():
    mesh = Mesh()
    mesh.tube([((0, 0, 0), 0.3), ((0, 0.25, 0), 0.37), ((0, 0.65, 0), 0.37), ((0, 0.9, 0), 0.3)], WOOD, 12)
    for y in (0.18, 0.7):
        mesh.tube([((0, y, 0), 0.36), ((0, y + 0.06, 0), 0.375)], rgb('6c747b'), 12)
    return mesh


def chest():
    base, lid = Mesh(), Mesh()
    base.box((0, 0.2, 0), (0.8, 0.4, 0.5), WOOD)
    for x in (-0.36, 0, 0.36):
        base.box((x, 0.2, 0), (0.07, 0.42, 0.53), GOLD)
    lid.tube([((-0.41, 0, 0.25), 0.25), ((0.41, 0, 0.25), 0.25)], shade(WOOD, 1.1), 10)
    for x in (-0.36, 0, 0.36):
        lid.tube([((x - 0.035, 0, 0.25), 0.268), ((x + 0.035, 0, 0.25), 0.268)], GOLD, 10)
    return [plain('base', base), plain('lid', lid, (0, 0.4, -0.25))], [
        moving('stand', 1.0, 'lid', lambda part: (0, 0, 0), count=1),
        moving('open', 0.8, 'lid', lambda part: (-100 * smooth(part), 0, 0), loop=False),
    ]


def door():
    """Two leaves between posts; the way through is four wide."""
    frame, nodes = Mesh(), []
    for s in (1, -1):
        frame.box((s * 2.15, 1.6, 0), (0.4, 3.2, 0.5), STONE)
        frame.box((s * 2.15, 3.3, 0), (0.55, 0.25, 0.65), shade(STONE, 0.85))
        leaf = Mesh()
        leaf.box((-s * 0.97, 1.4, 0), (1.9, 2.8, 0.14), WOOD)
        for y in (0.4, 1.4, 2.4):
            leaf.box((-s * 0.97, y, 0), (1.92, 0.16, 0.2), DARK_WOOD)
        leaf.ball((-s * 1.75, 1.3, 0.12), 0.07, GOLD, sides=6, rows=4)
        nodes.append(plain('Leaf_' + ('L' if s > 0 else 'R'), leaf, (s * 1.94, 0, 0)))
    frame.box((0, 3.0, 0), (4.0, 0.3, 0.4), DARK_WOOD)

    def to(start, end):
        return {
            'Leaf_L': lambda part: (0, start + (end - start) * smooth(part), 0),
            'Leaf_R': lambda part: (0, -start - (end - start) * smooth(part), 0),
        }

    return [plain('Frame', frame), *nodes], [
        moving('stand', 1.0, '', to(0, 0), count=1),
        moving('open', 1.0, '', to(0, 100), loop=False),
        moving('close', 1.0, '', to(100, 0), loop=False),
    ]


def portal():
    frame = Mesh()
    for i in range(12):
        angle = 2 * math.pi * i / 12
        frame.box(
            (1.35 * math.cos(angle), 1.55 + 1.35 * math.sin(angle), 0),
            (0.42, 0.72, 0.42),
            shade(STONE, 0.85 + 0.1 * (i % 3)),
            rotation=turn(z=math.degrees(angle)),
        )
    frame.box((0, 0.1, 0), (2.4, 0.2, 1.3), shade(STONE, 0.8))
    swirl = Mesh(Surface('Swirl', 'Effect/Blended', True, True, False))
    rows, colours = [], []
    for row in range(6):
        radius = 1.22 * row / 5
        rows.append(
            [
                (
                    radius * math.cos(2 * math.pi * i / 24 + row * 0.35),
                    radius * math.sin(2 * math.pi * i / 24 + row * 0.35),
                    0,
                )
                for i in range(25)
            ]
        )
        colours += [rgb(('e8fbff', '6fd0ff', '3f8cf0')[i % 3], 0.85 - 0.06 * row) for i in range(24)] + [
            rgb('e8fbff', 0.85 - 0.06 * row)
        ]
    swirl.sheet(rows, colours)
    return [plain('Frame', frame), plain('Swirl', swirl, (0, 1.55, 0)), Node('E_top', (0, 3.3, 0))], [
        moving('stand', 4.0, 'Swirl', lambda part: (0, 0, -360 * part), count=12)
    ]


def trap():
    plate, spikes = Mesh(), Mesh()
    plate.tube([((0, 0, 0), 0.95), ((0, 0.05, 0), 0.9)], rgb('6c747b'), 12)
    for i in range(8):
        angle = i * math.pi / 4
        x, z = 0.6 * math.cos(angle), 0.6 * math.sin(angle)
        spikes.tube([((x, -0.25, z), 0.06), ((x, 0.4, z), 0.004)], STEEL, 5)
    spikes.tube([((0, -0.25, 0), 0.07), ((0, 0.55, 0), 0.004)], STEEL, 5)
    up = lambda part: (0, 0.45 * smooth(part / 0.2) * smooth((1 - part) / 0.3) - 0.45, 0)
    return [plain('Plate', plate), plain('Spikes', spikes)], [
        moving('stand', 1.0, 'Spikes', places=lambda part: (0, -0.45, 0), count=1),
        moving('open', 1.2, 'Spikes', places=up, loop=False, count=10),
    ]


def pedestal():
    mesh = Mesh()
    for wide, low, high, by in ((1.9, 0, 0.25, 0.85), (1.5, 0.25, 0.95, 1.0), (1.7, 0.95, 1.15, 0.9)):
        mesh.box((0, (low + high) / 2, 0), (wide, high - low, wide), shade(STONE, by), taper=0.94)
    mesh.box((0, 0.6, 0.74), (0.9, 0.4, 0.06), GOLD)
    return mesh


def banner(cloth):
    pole, flag = Mesh(), Mesh(Surface('Cloth', both_sides=True))
    pole.tube([((0, 0, 0), 0.06), ((0, 3.1, 0), 0.045)], DARK_WOOD, 8)
    pole.ball((0, 3.15, 0), 0.09, GOLD, sides=8, rows=4)
    pole.tube([((0, 0, 0), 0.4), ((0, 0.15, 0), 0.25)], STONE, 10)
    rows = [
        [(0.04 + 1.3 * i / 5, -y * (1.05 if i < 5 else 0.9), 0.1 * math.sin(i * 1.3 + y)) for i in range(6)]
        for y in (1.0, 0.5, 0)
    ]
    flag.sheet(rows, [shade(cloth, 0.85 + 0.06 * ((i % 6) % 3)) for i in range(18)])
    return [plain('Pole', pole), plain('Flag', flag, (0, 2.95, 0)), Node('E_top', (0, 3.4, 0))], [
        moving('stand', 1.6, 'Flag', lambda part: (0, 14 * wave(part), 3 * wave(part, 0.25)))
    ]


def house(wall='efe0c2', roof='b5533f', storey=2.6, long=5.0, deep=4.0):
    mesh = Mesh()
    wall, roof = rgb(wall), rgb(roof)
    mesh.box((0, 0.15, 0), (long + 0.3, 0.3, deep + 0.3), STONE)
    mesh.box((0, 0.3 + storey / 2, 0), (long, storey, deep), wall)
    top = 0.3 + storey
    for x in (-1, 1):
        for z in (-1, 1):
            mesh.box((x * long / 2, 0.3 + storey / 2, z * deep / 2), (0.22, storey, 0.22), DARK_WOOD)
        mesh.put(
            [
                (x * long / 2, top, -deep / 2),
                (x * long / 2, top, deep / 2),
                (x * long / 2, top + deep * 0.45, 0),
                (x * (long / 2 - 0.05), top, 0),
            ],
            [(0, 1, 2), (0, 3, 2), (1, 3, 2), (0, 1, 3)],
            wall,
            flat=True,
        )
        mesh.box(
            (0, top + deep * 0.235, x * deep * 0.262), (long + 0.7, 0.16, deep * 0.75), roof, rotation=turn(x=x * 42)
        )
    mesh.tube(
        [((-long / 2 - 0.38, top + deep * 0.47, 0), 0.12), ((long / 2 + 0.38, top + deep * 0.47, 0), 0.12)],
        shade(roof, 0.8),
        8,
    )
    mesh.box((0.2, 1.3, deep / 2 + 0.04), (1.05, 2.0, 0.12), DARK_WOOD)
    mesh.box((0.2, 1.25, deep / 2 + 0.08), (0.85, 1.85, 0.1), WOOD)
    for x in (-1.45, 1.65):
        mesh.box((x, 1.7, deep / 2 + 0.03), (0.9, 0.9, 0.1), DARK_WOOD)
        mesh.box((x, 1.7, deep / 2 + 0.06), (0.7, 0.7, 0.1), rgb('ffe9a8'))
        mesh.box((x, 1.7, deep / 2 + 0.09), (0.06, 0.7, 0.1), DARK_WOOD)
    mesh.box((long * 0.28, top + deep * 0.5, -deep * 0.18), (0.5, 1.3, 0.5), STONE)
    return mesh


def well():
    mesh = Mesh()
    for i in range(10):
        angle = 2 * math.pi * i / 10
        mesh.box(
            (0.8 * math.cos(angle), 0.4, 0.8 * math.sin(angle)),
            (0.3, 0.8, 0.52),
            shade(STONE, 0.85 + 0.05 * (i % 4)),
            rotation=turn(y=-math.degrees(angle)),
        )
    mesh.tube([((0, 0.3, 0), 0.7), ((0, 0.35, 0), 0.7)], rgb('4f9ed0'), 10)
    for s in (1, -1):
        mesh.box((s * 0.85, 1.2, 0), (0.13, 2.2, 0.13), DARK_WOOD)
        mesh.box((0, 2.45, s * 0.42), (2.2, 0.1, 1.1), rgb('b5533f'), rotation=turn(x=s * 35))
    return mesh


def wall(long=4.0):
    mesh, luck = Mesh(), random.Random(5)
    mesh.box((0, 0.75, 0), (long, 1.5, 0.5), shade(STONE, 0.86))
    for row in range(3):
        for i in range(5):
            x = -long / 2 + long * (i + 0.5 + 0.25 * (row % 2)) / 5.25
            mesh.box((x, 0.27 + row * 0.48, 0), (long / 5.6, 0.42, 0.58), shade(STONE, luck.uniform(0.9, 1.12)))
    mesh.box((0, 1.58, 0), (long + 0.1, 0.16, 0.7), shade(STONE, 0.95))
    return mesh


def fence():
    mesh = Mesh()
    for x in (-0.95, 0, 0.95):
        mesh.box((x, 0.5, 0), (0.13, 1.0, 0.13), DARK_WOOD, taper=0.8)
    for y in (0.42, 0.78):
        mesh.box((0, y, 0.07), (2.05, 0.11, 0.05), WOOD)
    return mesh


def lantern():
    mesh = Mesh()
    mesh.tube([((0, 0, 0), 0.22), ((0, 0.15, 0), 0.12), ((0, 1.5, 0), 0.09), ((0, 1.6, 0), 0.24)], STONE, 8, flat=True)
    mesh.box((0, 1.8, 0), (0.34, 0.36, 0.34), rgb('ffdf8c'))
    mesh.tube([((0, 1.98, 0), 0.42), ((0, 2.12, 0), 0.2), ((0, 2.3, 0), 0.02)], shade(STONE, 0.8), 6, flat=True)
    return mesh


def cart():
    body, nodes = Mesh(), []
    body.box((0, 0.95, 0), (1.3, 0.14, 2.3), WOOD)
    for s in (1, -1):
        body.box((s * 0.62, 1.2, 0), (0.08, 0.45, 2.3), DARK_WOOD)
        body.tube([((s * 0.45, 0.9, 1.1), 0.04), ((s * 0.4, 0.75, 2.3), 0.035)], DARK_WOOD, 6)
        wheel = Mesh()
        wheel.tube([((-0.05, 0, 0), 0.52), ((0.05, 0, 0), 0.52)], DARK_WOOD, 14)
        wheel.tube([((-0.06, 0, 0), 0.43), ((0.06, 0, 0), 0.43)], WOOD, 14)
        for i in range(3):
            wheel.box((0, 0, 0), (0.15, 0.92, 0.07), DARK_WOOD, rotation=turn(x=i * 60))
        nodes.append(plain('Wheel_' + ('L' if s > 0 else 'R'), wheel, (s * 0.78, 0.54, 0)))
    body.add(crate(0.7), (-0.2, 1.0, -0.55))
    body.add(crate(0.55), (0.25, 1.0, 0.35))
    body.add(barrel(), (-0.2, 1.0, 0.55), size=0.75)
    rolling = {wheel.name: lambda part: (360 * part, 0, 0) for wheel in nodes}
    return [plain('body', body, (0, 0, 0), *nodes), Node('E_Root'), Node('E_top', (0, 2.2, 0))], [
        moving('stand', 1.0, 'Wheel_L', lambda part: (0, 0, 0), count=1),
        moving('run', 1.0, '', rolling),
    ]


def rock(seed=3, size=1.0):
    mesh, luck = Mesh(), random.Random(seed)
    for x, wide, high in ((0, 0.95, 0.72), (-0.7, 0.5, 0.42), (0.55, 0.55, 0.5)):
        lump = Mesh()
        lump.ball((0, 0, 0), (wide * size, high * size, wide * 0.8 * size), STONE, sides=8, rows=5)
        points = [tuple(v * luck.uniform(0.88, 1.12) for v in point) for point in lump.points]
        mesh.put(
            [add(point, (x * size, high * 0.3 * size, luck.uniform(-0.02, 0.02) * size)) for point in points],
            lump.triangles,
            shade(STONE, luck.uniform(0.88, 1.02)),
            flat=True,
        )
    return mesh


def fir():
    mesh = Mesh()
    mesh.tube([((0, -0.3, 0), 0.2), ((0, 0.4, 0), 0.15), ((0, 1.5, 0), 0.13)], rgb('8a6242'), 8)
    for i, (low, wide) in enumerate(((1.15, 1.15), (1.9, 0.95), (2.6, 0.72), (3.22, 0.46))):
        green = shade(rgb('4f9a4a'), 0.82 + 0.11 * i)
        mesh.tube(
            [
                ((0, low, 0), wide * 0.8, None, shade(green, 0.62)),
                ((0, low + 0.08, 0), wide, None, shade(green, 0.85)),
                ((0, low + 1.05, 0), wide * 0.1, None, shade(green, 1.1)),
            ],
            green,
            11,
        )
    return mesh


def leafy(green='6fb04a', seed=2):
    mesh, luck = Mesh(), random.Random(seed)
    bark = rgb('8a6242')
    mesh.tube([((0, -0.3, 0), 0.26), ((0.02, 0.5, 0), 0.17), ((0.08, 1.7, 0.03), 0.13)], bark, 8)
    for s in (1, -1):
        mesh.tube([((0.05, 1.3, 0), 0.08), ((s * 0.6, 2.2, 0.1 * s), 0.05)], bark, 6)
    for x, y, z, size in (
        (0, 2.9, 0, 1.0),
        (0.75, 2.45, 0.2, 0.72),
        (-0.75, 2.5, -0.1, 0.75),
        (0.1, 2.4, 0.7, 0.68),
        (0, 2.45, -0.7, 0.66),
        (0.2, 3.6, 0.05, 0.62),
    ):
        mesh.ball((x, y, z), (size, size * 0.82, size), shade(rgb(green), luck.uniform(0.88, 1.12)), sides=9, rows=5)
    return mesh


def bush():
    mesh = Mesh()
    for x, z, size, by in ((0, 0, 0.5, 1), (0.42, 0.1, 0.36, 0.9), (-0.4, 0.12, 0.38, 1.08), (0.05, 0.36, 0.3, 1.14)):
        mesh.ball((x, size * 0.6, z), (size, size * 0.8, size), shade(rgb('5d9e47'), by), sides=8, rows=4)
    return mesh


def grass():
    mesh, luck = Mesh(Surface('Grass', both_sides=True)), random.Random(9)
    for i in range(14):
        x, z, high, lean = (
            luck.uniform(-0.3, 0.3),
            luck.uniform(-0.3, 0.3),
            luck.uniform(0.25, 0.5),
            luck.uniform(-0.12, 0.12),
        )
        green = rgb('7db552')
        mesh.put(
            [(x - 0.025, 0, z), (x + 0.025, 0, z), (x + lean, high, z + lean)],
            [(0, 1, 2)],
            [shade(green, 0.6), shade(green, 0.6), shade(green, 1.15)],
            closed=False,
        )
    return mesh


def cube():
    mesh = Mesh()
    corners = ((-0.5, -0.5), (0.5, -0.5), (0.5, 0.5), (-0.5, 0.5))
    for x, y in ((0, 0), (0, 90), (0, 180), (0, 270), (90, 0), (-90, 0)):
        face = Mesh()
        face.put([(a, b, 0.5) for a, b in corners], [(0, 1, 2), (0, 2, 3)], (1, 1, 1, 1), closed=False)
        mesh.add(face, rotation=turn(x, y))
        mesh.uvs += [(a + 0.5, 0.5 - b) for a, b in corners]
    return mesh


def quad():
    mesh = Mesh()
    corners = ((-0.5, -0.5), (0.5, -0.5), (0.5, 0.5), (-0.5, 0.5))
    mesh.put([(a, b, 0) for a, b in corners], [(0, 2, 1), (0, 3, 2)], (1, 1, 1, 1), closed=False)
    mesh.uvs = [(0.5 - a, 0.5 - b) for a, b in corners]
    return mesh
