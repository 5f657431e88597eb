"""Those on four legs: one skeleton in many sizes."""
import math
from dataclasses import dataclass

from gltf import Clip, Node
from people import smooth, wave
from shapes import Mesh, blend, rgb, shade
from turns import add, turn


@dataclass
class Beast:
    name: str  # begins its bones' names: a mount needs others than its rider
    legs: float = 0.9  # from the ground to the belly's middle
    long: float = 0.95  # from the front legs to the back legs
    wide: float = 0.17
    body: float = 0.24  # radius
    neck: tuple = (0, 0.5, 0.25)
    thick: float = 0.11  # of the neck
    head: tuple = (0.1, 0.12, 0.2)
    muzzle: float = 0.16
    ears: float = 0.14
    tail: float = 0.55
    leg: float = 0.07
    coat: str = 'a5683f'
    dark: str = '4a2c1c'
    light: str = 'e9d3b5'
    mane: str = ''
    wool: bool = False
    saddle: str = ''
    fangs: bool = False
    horn: str = ''

    def bone(self, part):
        return self.name + '_' + part

    def nodes(self):
        half, high = self.long / 2, self.legs
        held = [Node('E_head', (0, self.head[1], 0)), Node('DM_R_Hand', (0, 0, self.head[2]))]  # in the mouth
        neck = Node(
            self.bone('Neck'),
            (0, self.body * 0.6, 0.12 + self.body * 0.2),
            [Node(self.bone('Head'), self.neck, [] if self.saddle else held)],
        )
        parts = [
            Node(self.bone('Chest'), (0, 0.03, half - 0.05), [neck]),
            Node(self.bone('Tail'), (0, self.body * 0.5, -half - self.body * 0.6)),
        ]
        for end, z in (('F', half), ('B', -half)):
            for side, s in (('L', 1), ('R', -1)):
                parts.append(
                    Node(
                        f'Leg_{end}{side}',
                        (s * self.wide, -self.body * 0.45, z),
                        [Node(f'Hoof_{end}{side}', (0, -(high - self.body * 0.45) / 2, 0))],
                    )
                )
        if self.saddle:
            parts.append(Node('Horse_E_back', (0, self.body + 0.06, 0.02)))
        body = Node(self.name, (0, high, 0), parts)
        if self.saddle:
            return [body]
        parts += [Node('E_Spine', (0, 0.05, 0.1)), Node('E_back', (0, self.body, 0))]
        top = high + self.body + self.neck[1] + 0.35
        return [
            Node('DM_mount', children=[body]),
            Node('E_Root'),
            Node('E_top', (0, top, 0)),
            Node('Wing_E_top', (0, top + 0.3, 0)),
        ]

    def bones(self):
        return (
            [self.name]
            + [self.bone(part) for part in ('Chest', 'Neck', 'Head', 'Tail')]
            + [f'{part}_{end}{side}' for end in 'FB' for side in 'LR' for part in ('Leg', 'Hoof')]
        )

    def mesh(self, fine=True):
        made, sides = Mesh(), 10 if fine else 6
        coat, dark, light = rgb(self.coat), rgb(self.dark), rgb(self.light)
        high, half, r = self.legs, self.long / 2, self.body
        chest, neck, head = self.bone('Chest'), self.bone('Neck'), self.bone('Head')
        middle = blend(self.name, chest, 0.5)
        made.tube(
            [
                ((0, high + 0.04, -half - r * 0.75), r * 0.45, self.name),
                ((0, high + 0.03, -half - r * 0.3), r * 0.9, self.name),
                ((0, high + 0.01, -half + 0.1), r * 1.04, self.name),
                ((0, high - 0.01, 0), r * 0.95, middle),
                ((0, high + 0.02, half - 0.05), r * 1.03, chest),
                ((0, high + 0.06, half + r * 0.45), r * 0.8, chest),
                ((0, high + 0.1, half + r * 0.85), r * 0.35, chest),
            ],
            rgb('fbf8f0') if self.wool else coat,
            sides,
        )
        root = (0, high + 0.03 + r * 0.6, half - 0.05 + 0.12 + r * 0.2)
        top = add(root, self.neck)
        t = self.thick
        made.tube(
            [
                (add(root, (0, -r * 0.35, -0.05)), t * 1.6, chest),
                (add(root, (0, 0.02, 0)), t * 1.3, neck),
                (add(root, tuple(x * 0.55 for x in self.neck)), t, neck),
                (add(top, (0, 0.02, -0.01)), t * 0.9, blend(neck, head, 0.6)),
            ],
            coat,
            sides,
        )
        w, h, d = self.head
        made.ball(add(top, (0, 0.02, d * 0.25)), (w, h, d * 0.75), light if self.wool else coat, head, sides, 5)
        made.tube(
            [
                (add(top, (0, 0.0, d * 0.5)), (w * 0.8, h * 0.75)),
                (add(top, (0, -0.04, d + self.muzzle * 0.6)), (w * 0.58, h * 0.5)),
                (add(top, (0, -0.05, d + self.muzzle)), (w * 0.45, h * 0.36)),
            ],
            light if not self.wool else coat,
            sides,
            head,
        )
        made.ball(add(top, (0, -0.02, d + self.muzzle * 0.98)), (w * 0.26, h * 0.18, 0.025), dark, head, 6, 3)
        for s in (1, -1):
            if fine:
                made.ball(add(top, (s * w * 0.78, h * 0.3, d * 0.62)), (0.018, 0.026, 0.022), rgb('1d1a20'), head, 6, 3)
                made.ball(add(top, (s * w * 0.86, h * 0.4, d * 0.68)), 0.007, rgb('ffffff'), head, 4, 2)
            ear = add(top, (s * w * 0.7, h * 0.75, -0.01))
            made.tube(
                [
                    (ear, (0.035, 0.02)),
                    (add(ear, (s * 0.03, self.ears * 0.5, 0)), (0.034, 0.016)),
                    (add(ear, (s * (0.12 if self.wool else 0.03), self.ears * (0.2 if self.wool else 1), 0)), 0.004),
                ],
                dark if not self.wool else coat,
                5,
                head,
            )
            if self.fangs:
                made.tube(
                    [
                        (add(top, (s * w * 0.3, -h * 0.42, d + self.muzzle * 0.7)), 0.012),
                        (add(top, (s * w * 0.3, -h * 0.42 - 0.05, d + self.muzzle * 0.72)), 0.002),
                    ],
                    rgb('fbf6e8'),
                    4,
                    head,
                )
            if self.horn:
                base = add(top, (s * w * 0.6, h * 0.8, 0.02))
                made.tube(
                    [
                        (base, 0.03),
                        (add(base, (s * 0.07, 0.08, -0.02)), 0.024),
                        (add(base, (s * 0.08, 0.17, 0.05)), 0.004),
                    ],
                    rgb(self.horn),
                    6,
                    head,
                )
        if self.mane:
            mane = rgb(self.mane)
            for i in range(6):
                part = i / 5
                at = add(root, tuple(x * part for x in self.neck))
                made.ball(
                    add(at, (0, 0.05 + 0.04 * part, -t * 0.95)),
                    (0.035, 0.09, 0.07),
                    mane,
                    neck if i < 4 else head,
                    6,
                    3,
                )
        if self.wool:
            wool = rgb('fbf8f0')
            for ring in range(4 if fine else 2):
                z = (ring / (3 if fine else 1) - 0.5) * (self.long + r)
                for i in range(6):
                    angle = (i + 0.5 * (ring % 2)) * math.pi / 3 + 0.3
                    made.ball(
                        (math.cos(angle) * r * 0.72, high + 0.04 + math.sin(angle) * r * 0.68, z),
                        r * 0.5,
                        shade(wool, 0.93 + 0.07 * (i % 2)),
                        chest if z > 0 else self.name,
                        6,
                        3,
                    )
            made.ball(add(top, (0, h * 0.8, 0)), (w * 0.9, h * 0.5, w * 0.8), wool, head, 7, 3)
        tail = (0, high + r * 0.5, -half - r * 0.6)
        made.tube(
            [
                (tail, 0.03),
                (add(tail, (0, -self.tail * 0.3, -self.tail * 0.3)), 0.055 if self.mane else 0.045),
                (add(tail, (0, -self.tail * 0.75, -self.tail * 0.42)), 0.05 if self.mane else 0.035),
                (add(tail, (0, -self.tail, -self.tail * 0.4)), 0.008),
            ],
            rgb(self.mane or self.coat),
            6,
            self.bone('Tail'),
        )
        length, m = high - r * 0.45, self.leg
        for end, z in (('F', half), ('B', -half)):
            for side, s in (('L', 1), ('R', -1)):
                upper, lower, x = f'Leg_{end}{side}', f'Hoof_{end}{side}', s * self.wide
                made.tube(
                    [
                        ((x * 0.8, length + r * 0.25, z), m * 1.5, self.name if end == 'B' else chest),
                        ((x, length - 0.04, z), m * 1.35, upper),
                        ((x, length * 0.58, z), m * 0.95, upper),
                        ((x, length * 0.5, z), m * 0.9, blend(upper, lower, 0.5)),
                        ((x, length * 0.4, z), m * 0.78, lower),
                        ((x, 0.1, z), m * 0.7, lower),
                    ],
                    coat,
                    7,
                )
                made.tube(
                    [((x, 0.12, z), m * 0.82), ((x, 0.06, z + 0.01), m * 0.95), ((x, 0, z + 0.015), m * 1.05)],
                    dark,
                    7,
                    lower,
                )
        if self.saddle:
            cloth, leather = rgb(self.saddle), rgb('6b4228')
            made.tube(
                [
                    ((0, high - 0.005, -0.25), r * 1.0),
                    ((0, high - 0.005, -0.24), r * 1.07),
                    ((0, high - 0.005, 0.24), r * 1.07),
                    ((0, high - 0.005, 0.25), r * 1.0),
                ],
                cloth,
                12,
                self.name,
            )
            made.ball((0, high + r * 0.72, 0), (r * 0.78, r * 0.42, 0.23), leather, self.name, 10, 4)
            for z, up in ((0.19, 0.09), (-0.19, 0.08)):
                made.ball((0, high + r + 0.02, z), (0.1, up, 0.035), leather, self.name, 8, 4)
        return made

    def clips(self):
        def clip(name, seconds, at, loop=False, count=8):
            moments = [i / count for i in range(count + 1)]
            poses = [at(part) for part in moments]
            tracks = {(bone, 'rotation'): [turn(*made.get(bone, (0, 0, 0))) for made in poses] for bone in self.bones()}
            tracks[(self.name, 'translation')] = [add((0, self.legs, 0), made.get('at', (0, 0, 0))) for made in poses]
            return Clip(name, [part * seconds for part in moments], tracks, loop)

        neck, head, tail = self.bone('Neck'), self.bone('Head'), self.bone('Tail')
        legs = [f'Leg_{end}{side}' for end in 'FB' for side in 'LR']

        def stand(part):
            w = wave(part)
            return {
                'at': (0, 0.006 * w, 0),
                neck: (4 * w, 0, 0),
                head: (-3 * w, 0, 0),
                tail: (3, 10 * wave(part, 0.2), 0),
            }

        def idle(part):
            down = smooth(part / 0.25) * smooth((1 - part) / 0.2)
            return {
                neck: (78 * down if self.neck[1] > 0.3 else 46 * down, 0, 0),
                head: (-10 * down + 6 * wave(part * 4) * down, 0, 0),
                tail: (3, 20 * wave(part * 2), 0),
            }

        def run(part):
            made = {
                'at': (0, 0.1 * abs(wave(part)) * self.legs, 0),
                self.name: (4 * wave(part, 0.15), 0, 0),
                neck: (9 * wave(part), 0, 0),
                head: (-6 * wave(part), 0, 0),
                tail: (23, 5 * wave(part), 0),
            }
            for leg, shift in zip(legs, (0.5, 0.4, 0.05, 0.95)):
                made[leg] = (43 * wave(part, shift), 0, 0)
                made[leg.replace('Leg', 'Hoof')] = (46 * max(0, wave(part, shift + 0.25)), 0, 0)
            return made

        def steps(*rows):
            """Like poses of people, but for these bones."""

            def at(part):
                for (start, a), (end, b) in zip(rows, rows[1:]):
                    if part <= end:
                        way = smooth((part - start) / (end - start))
                        return {
                            name: tuple(
                                x + (y - x) * way for x, y in zip(a.get(name, (0, 0, 0)), b.get(name, (0, 0, 0)))
                            )
                            for name in a | b
                        }
                return rows[-1][1]

            return at

        rear = {
            'at': (0, self.legs * 0.22, -0.1),
            self.name: (-38, 0, 0),
            neck: (10, 0, 0),
            legs[0]: (-50, 0, 0),
            legs[1]: (-70, 0, 0),
            legs[2]: (38, 0, 0),
            legs[3]: (38, 0, 0),
            'Hoof_FL': (70, 0, 0),
            'Hoof_FR': (60, 0, 0),
        }
        made = [
            clip('stand', 2.6, stand, True),
            clip('idle', 3.0, idle, False, 14),
            clip('run', 0.56, run, True, 10),
            clip('enter001', 1.3, steps((0, {}), (0.4, rear), (0.6, rear), (1, {})), False, 10),
        ]
        if self.saddle:
            return made
        duck = {'at': (0, -0.08 * self.legs, -0.12), neck: (24, 0, 0), head: (-10, 0, 0)}
        bite = {
            'at': (0, 0, 0.25),
            self.name: (6, 0, 0),
            neck: (26, 0, 0),
            head: (-22, 0, 0),
            legs[0]: (-30, 0, 0),
            legs[1]: (-20, 0, 0),
            legs[2]: (30, 0, 0),
            legs[3]: (24, 0, 0),
        }
        howl = {neck: (-34, 0, 0), head: (-36, 0, 0), tail: (30, 0, 0)}
        back = {'at': (0, 0, -0.1), self.name: (-6, 0, 0), neck: (-14, 0, 0), head: (-16, 10, 0)}
        side = {
            'at': (0, self.body - self.legs, 0),
            self.name: (0, 0, 84),
            neck: (10, 0, 0),
            legs[0]: (-14, 0, 0),
            legs[2]: (16, 0, 0),
        }
        flung = {
            'at': (0, 0.6, 0),
            self.name: (-50, 0, 30),
            legs[0]: (-40, 0, 0),
            legs[1]: (-50, 0, 0),
            legs[2]: (40, 0, 0),
            legs[3]: (50, 0, 0),
        }
        sway = lambda part: {
            self.name: (0, 0, 6 * wave(part)),
            neck: (20, 16 * wave(part, 0.2), 0),
            head: (0, 0, 14 * wave(part)),
        }
        hurt = steps((0, {}), (0.35, back), (1, {}))
        return made + [
            clip('attack_stand', 1.6, stand, True),
            clip('attack_run', 0.5, run, True, 10),
            clip('attack001', 0.7, steps((0, {}), (0.3, duck), (0.5, bite), (0.65, bite), (1, {})), False, 9),
            clip('attack002', 0.9, steps((0, {}), (0.4, rear), (0.6, bite), (1, {})), False, 10),
            clip('skill001', 1.4, steps((0, {}), (0.25, howl), (0.8, howl), (1, {})), False, 8),
            clip('skill002', 0.9, steps((0, {}), (0.35, duck), (0.6, bite), (1, {})), False, 9),
            clip('skill003', 1.2, steps((0, {}), (0.4, rear), (0.7, rear), (1, {})), False, 9),
            clip('hit001', 0.4, hurt, False, 5),
            clip('hit002', 0.5, hurt, False, 5),
            clip('hit006', 0.6, steps((0, flung), (1, flung)), False, 1),
            clip('hit010', 1.4, steps((0, {}), (0.3, flung), (1, flung)), False, 6),
            clip('hit011', 0.5, steps((0, flung), (1, flung)), False, 1),
            clip('hit012', 1.0, steps((0, side), (0.5, side), (1, {})), False, 6),
            clip('hit013', 0.4, steps((0, flung), (1, flung)), False, 1),
            clip('hit014', 1.4, sway, True),
            clip('die001', 1.0, steps((0, {}), (0.3, back), (0.8, side), (1, side)), False, 9),
            clip('prepare001', 2.0, steps((0, {}), (0.3, duck), (0.6, howl), (0.75, howl), (1, rear)), False, 12),
            clip('fit', 1.0, steps((0, {}), (0.4, rear), (1, {})), False, 8),
        ]


HORSE = Beast('Horse', legs=1.05, mane='3a2318', saddle='b23a48')
KINDS = {
    'Wolf': Beast(
        'Beast',
        legs=0.62,
        long=0.72,
        wide=0.12,
        body=0.17,
        neck=(0, 0.16, 0.2),
        thick=0.1,
        head=(0.1, 0.105, 0.13),
        muzzle=0.14,
        ears=0.13,
        tail=0.5,
        leg=0.05,
        coat='7d8794',
        dark='3f4650',
        light='d8dbe0',
        fangs=True,
    ),
    'Sheep': Beast(
        'Beast',
        legs=0.55,
        long=0.5,
        wide=0.13,
        body=0.22,
        neck=(0, 0.16, 0.16),
        thick=0.09,
        head=(0.09, 0.1, 0.12),
        muzzle=0.08,
        ears=0.12,
        tail=0.12,
        leg=0.045,
        coat='4a4048',
        dark='2c262b',
        light='5a4f58',
        wool=True,
    ),
    'Fox': Beast(
        'Beast',
        legs=0.36,
        long=0.4,
        wide=0.08,
        body=0.11,
        neck=(0, 0.14, 0.12),
        thick=0.07,
        head=(0.1, 0.095, 0.1),
        muzzle=0.1,
        ears=0.15,
        tail=0.42,
        leg=0.034,
        coat='e8853a',
        dark='5a3020',
        light='fff1dc',
    ),
}
STEEDS = {
    'WhiteHorse': Beast(
        'Horse', legs=1.05, coat='f1eee6', dark='8d8f98', light='ffffff', mane='c9ccd6', saddle='4668b4'
    ),
    'Stag': Beast(
        'Horse',
        legs=1.08,
        coat='8d6a44',
        dark='4a3524',
        light='e6d3b0',
        mane='6f5134',
        saddle='3f8f55',
        horn='e9dcc0',
        tail=0.25,
    ),
}
