"""Bodies for the skeleton of people.py, and what they wear."""
import math
from dataclasses import dataclass, replace

from people import Build
from shapes import Mesh, blend, rgb, shade
from turns import turn


@dataclass
class Outfit:
    """Colours as a screen shows them. `coat` is how far the coat reaches: 0 has none, 1 goes to the knees."""

    skin: str = 'f0bf9b'
    hair: str = '33261f'
    cloth: str = '4668b4'
    trim: str = 'e6c060'
    legs: str = 'e2ddd0'
    boots: str = '5c3d2a'
    gloves: str = ''
    coat: float = 0.55
    shoulders: float = 0.0  # size of the pads
    cut: str = 'bun'  # short, bun, long, bald, hood, hat, helmet, crown, horns
    beard: str = ''
    apron: str = ''
    belt: str = '8a5a34'
    eyes: str = '1d1a20'
    cape: str = ''
    bulk: float = 1.0
    snout: bool = False
    spikes: str = ''


class _Tailor:
    def __init__(self, build, outfit, fine):
        self.build, self.o, self.mesh = build, outfit, Mesh()
        self.sides = 8 if fine else 5
        self.rows = 5 if fine else 3
        self.fine = fine

    def up(self, y):
        return y * self.build.tall

    def tube(self, rings, colour, bind=None, sides=None, **more):
        scale = self.build.tall
        rings = [
            (
                tuple(x * scale for x in ring[0]),
                tuple(x * scale for x in (ring[1] if isinstance(ring[1], tuple) else (ring[1],) * 2)),
                *ring[2:],
            )
            for ring in rings
        ]
        self.mesh.tube(rings, colour, sides or self.sides, bind, **more)

    def ball(self, centre, size, colour, bind, sides=None, rows=None, **more):
        scale = self.build.tall
        size = size if isinstance(size, tuple) else (size,) * 3
        self.mesh.ball(
            tuple(x * scale for x in centre),
            tuple(x * scale for x in size),
            colour,
            bind,
            sides or self.sides,
            rows or self.rows,
            **more
        )

    def legs(self):
        o, wide = self.o, 0.1 * self.build.broad
        legs, boots = rgb(o.legs), rgb(o.boots)
        for side, s in (('L', 1), ('R', -1)):
            thigh, calf, foot = 'Thigh_' + side, 'Calf_' + side, 'E_Foot_' + side
            x = s * wide
            b = o.bulk * (0.8 if o.coat > 0.8 else 1)  # slimmer below a long coat, which would show them
            self.tube(
                [
                    ((x * 0.9, 0.93, 0), 0.098 * b, 'Bip001'),
                    ((x, 0.8, 0), 0.095 * b, thigh),
                    ((x, 0.56, 0.002), 0.074 * b, thigh),
                    ((x, 0.47, 0.005), 0.068 * b, blend(thigh, calf, 0.5)),
                    ((x, 0.38, 0), 0.066 * b, calf),
                    ((x, 0.28, -0.005), 0.062 * b, calf),
                ],
                legs,
                ends=False,
            )
            self.tube(
                [
                    ((x, 0.345, -0.002), 0.083 * b, calf, shade(boots, 1.25)),
                    ((x, 0.3, -0.004), 0.08 * b, calf),
                    ((x, 0.14, -0.01), 0.06 * b, calf),
                    ((x, 0.07, -0.008), 0.062 * b, foot),
                ],
                boots,
            )
            self.tube(
                [
                    ((x, 0.045, -0.075), (0.04 * b, 0.042)),
                    ((x, 0.05, -0.03), (0.056 * b, 0.05)),
                    ((x, 0.042, 0.07), (0.058 * b, 0.042)),
                    ((x, 0.03, 0.135), (0.035 * b, 0.026)),
                ],
                shade(boots, 0.9),
                foot,
            )

    def trunk(self):
        o, broad, b = self.o, self.build.broad, self.o.bulk
        cloth, trim = rgb(o.cloth), rgb(o.trim)
        low, high = shade(cloth, 0.92), shade(cloth, 1.06)
        shoulder = 0.06 + 0.115 * broad
        self.tube(
            [
                ((0, 0.9, 0), (0.145 * broad * b, 0.112 * b), 'Bip001', low),
                ((0, 1.0, 0), (0.135 * broad * b, 0.102 * b), blend('Bip001', 'Bip001_Spine', 0.5), low),
                ((0, 1.1, 0), (0.133 * broad * b, 0.1 * b), 'Bip001_Spine'),
                ((0, 1.22, 0.005), (0.15 * broad * b, 0.112 * b), 'E_Spine'),
                ((0, 1.34, 0), (shoulder * b, 0.11 * b), 'E_Spine', high),
                ((0, 1.42, -0.005), (0.14 * broad, 0.083), 'E_Spine', high),
                ((0, 1.46, 0), (0.062, 0.058), 'E_Spine', trim),
            ],
            cloth,
            sides=self.sides + 2,
        )
        self.tube(
            [((0, 0.988, 0), (0.163 * broad * b, 0.127 * b)), ((0, 1.04, 0), (0.15 * broad * b, 0.117 * b))],
            rgb(o.belt),
            blend('Bip001', 'Bip001_Spine', 0.5),
            sides=self.sides + 2,
        )
        if self.fine:
            self.mesh.box(
                (0, self.up(1.013), self.up(0.121) * b),
                (0.05, 0.045, 0.012),
                trim,
                blend('Bip001', 'Bip001_Spine', 0.5),
            )
        if o.coat:
            self.skirt(cloth, trim)
        if o.apron:
            self.apron()

    def hem(self, part, angle):
        """A point of the skirt, `part` of the way down, and its bones: those of the legs, so that no knee shows."""
        o, b = self.o, self.o.bulk
        y = 1.0 - (0.07 + 0.5 * o.coat) * part
        flare = 0.052 * min(part * 4, 1)
        wide = (0.15 + flare + 0.04 * part * (0.5 + o.coat)) * b * self.build.broad
        deep = (0.114 + flare * 0.5 + 0.075 * part * (0.5 + o.coat)) * b
        x = math.cos(angle)
        point = self.up(wide * x), self.up(y), self.up(deep * math.sin(angle))
        legs, below = 0.95 * part**0.3, min(max((0.6 - y) / 0.2, 0), 1)
        left = min(max(0.5 + x * 1.2, 0), 1)
        bones = {'Bip001': 1 - legs}
        for side, share in (('L', legs * left), ('R', legs * (1 - left))):
            bones |= {'Thigh_' + side: share * (1 - below), 'Calf_' + side: share * below}
        return point, {bone: share for bone, share in bones.items() if share > 0}

    def apron(self):
        """Lies on the chest and on the skirt."""
        colour, b = rgb(self.o.apron), self.o.bulk * 1.05
        angles = [math.pi * (0.5 + turned) for turned in (-0.2, -0.1, 0, 0.1, 0.2)]
        chest = []
        for y, wide, deep, share in (
            (1.32, 0.17, 0.113, 0.6),
            (1.22, 0.15, 0.115, 0.8),
            (1.1, 0.134, 0.103, 1),
            (1.03, 0.14, 0.11, 1),
        ):
            across = [math.cos(angle) * share for angle in angles]
            chest.append(
                [
                    (self.up(wide * b * self.build.broad * x), self.up(y), self.up(deep * b * math.sqrt(1 - x * x)))
                    for x in across
                ]
            )
        self.mesh.sheet(chest, colour, 'E_Spine')
        rows = [[self.hem(part, angle) for angle in angles] for part in (0.06, 0.3, 0.6, 0.9)]
        self.mesh.sheet(
            [[(x * 1.04, y, z * 1.06) for (x, y, z), _ in row] for row in rows],
            colour,
            [bones for row in rows for _, bones in row],
        )

    def skirt(self, cloth, trim):
        """Hangs from the hips."""
        count, rows = self.sides + 2, 4 if self.fine else 3
        points, colours, binds = [], [], []
        for row in range(rows + 1):
            part = row / rows
            for i in range(count):
                point, bones = self.hem(part, 2 * math.pi * i / count)
                points.append(point)
                colours.append(trim if row == rows else shade(cloth, 1 - 0.1 * part))
                binds.append(bones)
        triangles = []
        for row in range(rows):
            for i in range(count):
                a, c = row * count + i, row * count + (i + 1) % count
                triangles += [(a, c, a + count), (c, c + count, a + count)]
        self.mesh.put(points, triangles, colours, binds)
        # Its inside, so that a swinging hem has no hole.
        self.mesh.put(
            points, [(a, c, e) for a, e, c in triangles], [shade(cloth, 0.55)] * len(points), binds, closed=False
        )

    def arms(self):
        o, b = self.o, self.o.bulk
        cloth, trim, hand = rgb(o.cloth), rgb(o.trim), rgb(o.gloves or o.skin)
        wide = 0.2 * self.build.broad
        for side, s in (('L', 1), ('R', -1)):
            upper, fore, palm = 'E_Shoulder_' + side, 'Forearm_' + side, 'E_Hand_' + side
            x = s * wide
            self.tube(
                [
                    # Round about the joint, so that it turns within the trunk.
                    ((x, 1.39 + 0.06 * b, 0), 0.03 * b, upper),
                    ((x, 1.39 + 0.035 * b, 0), 0.058 * b, upper),
                    ((x, 1.39, 0), 0.068 * b, upper),
                    ((x + s * 0.015, 1.28, 0), 0.057 * b, upper),
                    ((x + s * 0.028, 1.15, 0), 0.05 * b, upper),
                    ((x + s * 0.03, 1.1, 0), 0.048 * b, blend(upper, fore, 0.6)),
                    ((x + s * 0.034, 1.02, 0.003), 0.048 * b, fore),
                    ((x + s * 0.038, 0.93, 0.007), 0.05 * b, fore, trim),
                    ((x + s * 0.04, 0.905, 0.008), 0.052 * b, fore, trim),
                ],
                cloth,
            )
            # The wrist begins inside the cuff.
            self.ball((x + s * 0.042, 0.852, 0.016), (0.036 * b, 0.073, 0.044 * b), hand, palm, rows=4)
            if self.fine:
                self.ball((x + s * 0.02, 0.845, 0.056), (0.015, 0.032, 0.016), hand, palm, sides=5, rows=3)
            if o.shoulders:
                self.ball(
                    (x + s * 0.018, 1.405, 0),
                    (0.1 * o.shoulders, 0.078 * o.shoulders, 0.105 * o.shoulders),
                    trim,
                    'E_Spine',
                    rows=4,
                    bottom=-0.35,
                )
            if o.spikes:
                self.tube(
                    [((x + s * 0.03, 1.45, 0), 0.032), ((x + s * 0.09, 1.58, -0.02), 0.003)],
                    rgb(o.spikes),
                    'E_Spine',
                    sides=5,
                )

    def head(self):
        o = self.o
        skin, hair, eyes = rgb(o.skin), rgb(o.hair), rgb(o.eyes)
        self.tube([((0, 1.43, 0), 0.052, 'E_Spine'), ((0, 1.54, 0.008), 0.05, 'E_head')], shade(skin, 0.92), ends=False)
        middle = (0, 1.655, 0.015)
        self.ball(middle, (0.128, 0.148, 0.134), skin, 'E_head', sides=self.sides + 2, rows=self.rows + 1)
        if self.fine:
            for s in (1, -1):
                self.ball((s * 0.05, 1.655, 0.137), (0.017, 0.025, 0.011), eyes, 'E_head', sides=6, rows=4)
                self.ball((s * 0.045, 1.664, 0.1455), 0.006, rgb('ffffff'), 'E_head', sides=4, rows=2)
                self.mesh.box(
                    tuple(x * self.build.tall for x in (s * 0.05, 1.696, 0.136)),
                    (0.042, 0.009, 0.012),
                    shade(hair, 0.9),
                    'E_head',
                    turn(z=-s * 6 if not o.snout else s * 16),
                )
                if o.cut not in ('hood', 'helmet'):
                    self.ball((s * 0.127, 1.648, 0.012), (0.018, 0.034, 0.024), skin, 'E_head', sides=6, rows=3)
            self.ball((0, 1.628, 0.147), (0.013, 0.016, 0.014), shade(skin, 0.95), 'E_head', sides=6, rows=3)
            self.mesh.box(
                tuple(x * self.build.tall for x in (0, 1.588, 0.132)),
                (0.036, 0.007, 0.008),
                shade((skin[0], skin[1] * 0.72, skin[2] * 0.7, 1), 0.8),
                'E_head',
            )
        if o.snout:
            self.ball((0, 1.61, 0.125), (0.065, 0.045, 0.055), shade(skin, 1.08), 'E_head', rows=4)
            for s in (1, -1):
                self.tube(
                    [((s * 0.035, 1.585, 0.165), 0.012), ((s * 0.038, 1.635, 0.178), 0.002)],
                    rgb('f4ecd8'),
                    'E_head',
                    sides=5,
                )
        getattr(self, o.cut)(hair)
        if o.beard:
            self.tube(
                [((0, 1.6, 0.1), (0.09, 0.05)), ((0, 1.52, 0.12), (0.075, 0.042)), ((0, 1.38, 0.135), 0.012)],
                rgb(o.beard),
                'E_head',
            )

    def cap(self, hair, deep=-0.1, size=1.0):
        """Hair that leaves the face free: it lies on the head, turned back."""
        wide = Mesh()
        t = self.build.tall
        wide.ball(
            (0, 0, 0),
            (0.14 * t * size, 0.155 * t * size, 0.147 * t * size),
            hair,
            'E_head',
            self.sides + 2,
            self.rows,
            bottom=deep,
        )
        self.mesh.add(wide, tuple(x * t for x in (0, 1.672, 0.004)), turn(x=-24))

    def short(self, hair):
        self.cap(hair)
        for x, z in ((0.05, 0.125), (0, 0.135), (-0.055, 0.122)):
            self.ball((x, 1.763, z - 0.012), (0.042, 0.026, 0.026), hair, 'E_head', sides=6, rows=3)

    def bun(self, hair):
        self.cap(hair)
        self.ball((0, 1.845, -0.035), 0.056, hair, 'E_head', rows=4)
        self.tube([((0, 1.79, -0.03), 0.036), ((0, 1.815, -0.032), 0.036)], rgb(self.o.trim), 'E_head')

    def long(self, hair):
        self.cap(hair)
        self.tube(
            [
                ((0, 1.7, -0.09), (0.12, 0.055)),
                ((0, 1.55, -0.115), (0.115, 0.045)),
                ((0, 1.36, -0.135), (0.09, 0.034)),
                ((0, 1.24, -0.14), (0.03, 0.014)),
            ],
            shade(hair, 0.95),
            'E_head',
        )

    def bald(self, hair):
        pass

    def hood(self, hair):
        self.cap(rgb(self.o.cloth), deep=-0.45, size=1.1)
        self.tube(
            [((0, 1.56, -0.06), (0.115, 0.075)), ((0, 1.44, -0.03), (0.15, 0.115))],
            shade(rgb(self.o.cloth), 0.9),
            {'E_head': 0.5, 'E_Spine': 0.5},
        )

    def hat(self, hair):
        self.long(hair)
        cloth = rgb(self.o.cloth)
        self.tube([((0, 1.745, 0), 0.25), ((0, 1.762, 0), 0.24)], shade(cloth, 0.9), 'E_head', sides=self.sides + 4)
        self.tube(
            [
                ((0, 1.75, 0), 0.148, None, rgb(self.o.trim)),
                ((0, 1.81, 0), 0.13, None, rgb(self.o.trim)),
                ((0, 1.815, 0), 0.124),
                ((0, 1.95, -0.03), 0.06),
                ((0, 2.06, -0.1), 0.008),
            ],
            cloth,
            'E_head',
            along=(0, 1, 0),
        )

    def helmet(self, hair):
        steel = rgb('b9c2cf')
        self.cap(steel, deep=-0.3, size=1.08)
        self.tube(
            [((0, 1.83, 0.07), (0.012, 0.02)), ((0, 1.9, -0.03), (0.016, 0.045)), ((0, 1.8, -0.17), (0.012, 0.03))],
            rgb(self.o.trim),
            'E_head',
            sides=6,
        )

    def crown(self, hair):
        self.long(hair)
        for i in range(6):
            angle = math.pi * i / 3
            x, z = 0.115 * math.cos(angle), 0.118 * math.sin(angle)
            self.tube(
                [((x, 1.77, z - 0.01), (0.03, 0.018)), ((x * 1.1, 1.88, z * 1.1 - 0.01), 0.004)],
                rgb(self.o.trim),
                'E_head',
                sides=5,
            )

    def horns(self, hair):
        for s in (1, -1):
            self.tube(
                [((s * 0.07, 1.76, 0.03), 0.03), ((s * 0.12, 1.84, 0.03), 0.022), ((s * 0.125, 1.94, 0.06), 0.003)],
                rgb('efe6d2'),
                'E_head',
                sides=6,
            )
            self.tube(
                [((s * 0.115, 1.66, 0.0), (0.018, 0.03)), ((s * 0.235, 1.71, -0.05), 0.004)],
                rgb(self.o.skin),
                'E_head',
                sides=6,
            )
        self.tube(
            [((0, 1.8, 0.04), (0.02, 0.03)), ((0, 1.83, -0.06), (0.026, 0.05)), ((0, 1.7, -0.15), (0.014, 0.03))],
            hair,
            'E_head',
            sides=6,
        )

    def cape(self):
        cloth = rgb(self.o.cape)
        for inside in (False, True):
            rows, colours, binds = [], [], []
            for row in range(5):
                part = row / 4
                y, back = 1.42 - 0.86 * part, -0.105 - 0.11 * part
                wide = 0.13 + 0.13 * part
                line = [
                    (x * wide * self.build.broad, y, back - 0.03 * math.cos(x * math.pi / 2) * (1 - part))
                    for x in (-1, -0.5, 0, 0.5, 1)
                ]
                rows.append([tuple(v * self.build.tall for v in point) for point in (line[::-1] if inside else line)])
                colours += [shade(cloth, (0.6 if inside else 1.0) * (1.05 - 0.15 * part))] * 5
                binds += [{'E_Spine': 1 - 0.5 * part, 'Bip001': 0.5 * part}] * 5
            self.mesh.sheet(rows, colours, binds)

    def make(self):
        self.legs(), self.trunk(), self.arms(), self.head()
        if self.o.cape:
            self.cape()
        return self.mesh


def body(outfit, build=Build(), fine=True):
    return _Tailor(build, outfit, fine).make()


WARRIOR = Outfit(shoulders=0.95, cut='bun')
ARCHER = Outfit(
    hair='8a4b26',
    cloth='3f8f55',
    trim='d9b36a',
    legs='c9b391',
    boots='6b4630',
    coat=0.4,
    cut='short',
    gloves='7a5234',
    cape='2f6f46',
)
MAGE = Outfit(hair='d8d2e8', cloth='7a52b8', trim='f0cf7a', legs='4a3a66', boots='3b2f52', coat=1.15, cut='hat')
BLADE = Outfit(
    hair='1f1d2b',
    cloth='b23a48',
    trim='f2e2c4',
    legs='3a3442',
    boots='2b2833',
    coat=0.3,
    cut='long',
    gloves='2b2833',
    belt='2b2833',
)
JOBS = {'Warrior': WARRIOR, 'Archer': ARCHER, 'Mage': MAGE, 'Blade': BLADE}


def armoured(outfit):
    return replace(
        outfit,
        cloth='9aa7b8',
        trim=outfit.cloth,
        legs='6d7787',
        boots='59616e',
        gloves='59616e',
        coat=0.35,
        shoulders=1.25,
        cape=outfit.cloth,
    )


def festive(outfit):
    return replace(
        outfit, cloth='e0574a', trim='ffd86b', legs='fff3da', boots='a33a34', coat=0.95, shoulders=0, cape=''
    )


def clothes():
    """What each job can change into, by model name."""
    return {
        job + kind: change(outfit)
        for job, outfit in JOBS.items()
        for kind, change in (('Armour', armoured), ('Festival', festive))
    }


VILLAGER = Outfit(cloth='a5673f', trim='4f7d4a', legs='b9b3a6', boots='4c3324', hair='6b3f25', cut='bun')
NPCS = {
    'Elder': Outfit(cloth='6f7f8f', trim='e8e2d2', legs='8d8778', hair='eeeae2', beard='eeeae2', coat=1.15, cut='bun'),
    'Smith': Outfit(
        cloth='c28a55', trim='7d5636', apron='6b4a35', hair='5a2f1d', cut='short', coat=0.25, bulk=1.08, gloves='5b4030'
    ),
    'Merchant': Outfit(cloth='3d9a94', trim='f4cf6c', legs='ead9b8', hair='2a211e', cut='hat', coat=0.8, bulk=1.1),
    'Guard': Outfit(
        cloth='8796ab',
        trim='c9473f',
        legs='565f70',
        boots='3f4653',
        gloves='3f4653',
        cut='helmet',
        coat=0.45,
        shoulders=1.1,
    ),
}
GOBLIN = Outfit(
    skin='7fb554',
    hair='3a2c1e',
    cloth='8a4a3a',
    trim='b4aea2',
    legs='7fb554',
    boots='4c3324',
    cut='horns',
    eyes='f2c531',
    snout=True,
    shoulders=1.0,
    coat=0.45,
    belt='c7bca6',
)
MONSTERS = {
    'Witch': replace(GOBLIN, cloth='4b4a86', trim='a6d672', cut='hat', hair='c9d6a8', coat=1.15, shoulders=0),
    'Golem': Outfit(
        skin='97a0a6',
        hair='6fae5c',
        cloth='7f888f',
        trim='6fae5c',
        legs='8b949b',
        boots='6c747b',
        cut='bald',
        eyes='5fd8ff',
        shoulders=1.5,
        coat=0,
        bulk=1.25,
        gloves='6c747b',
        belt='5f676e',
    ),
    'Chieftain': replace(
        GOBLIN,
        skin='d1603f',
        cloth='3c3348',
        trim='f0b840',
        legs='d1603f',
        shoulders=1.5,
        spikes='f4ead2',
        cape='7a2338',
        bulk=1.15,
        hair='1e1a22',
    ),
}
