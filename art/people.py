"""The skeleton of everyone who walks on two legs, and its clips."""
import math

from gltf import Clip, Node
from turns import add, mix, smooth, times, turn, turned

# What poses call the bones; "_l" and "_r" are the sides.
BONES = {'hips': 'Bip001', 'spine': 'Bip001_Spine', 'chest': 'E_Spine', 'head': 'E_head'}
for side in 'lr':
    BONES |= {
        name + '_' + side: bone + side.upper()
        for name, bone in (
            ('arm', 'E_Shoulder_'),
            ('fore', 'Forearm_'),
            ('hand', 'E_Hand_'),
            ('thigh', 'Thigh_'),
            ('calf', 'Calf_'),
            ('foot', 'E_Foot_'),
        )
    }


class Build:
    """`tall` stretches the whole skeleton, `broad` the shoulders and hips alone."""

    def __init__(self, tall=1.0, broad=1.0):
        self.tall, self.broad = tall, broad
        self.hips = 0.93 * tall
        self.thigh, self.calf = 0.43 * tall, 0.39 * tall
        self.ankle = self.hips - 0.03 * tall - self.thigh - self.calf

    def nodes(self):
        t, b = self.tall, self.broad

        def node(name, at, *children):
            return Node(name, tuple(x * t for x in at), list(children))

        def arm(side, s):
            return node(
                'E_Shoulder_' + side,
                (s * 0.2 * b, 0.16, 0),
                node(
                    'Forearm_' + side,
                    (s * 0.03, -0.28, 0),
                    node(
                        'E_Hand_' + side,
                        (s * 0.01, -0.25, 0.01),
                        node('DM_' + side + '_Hand', (0, -0.06, 0.02)),
                        # Along what the hand holds.
                        node(f'E_Hand_{side}01', (0, -0.06, 0.5)),
                        node(f'E_Hand_{side}02', (0, -0.06, 1.0)),
                    ),
                ),
            )

        def leg(side, s):
            return node(
                'Thigh_' + side,
                (s * 0.1 * b, -0.03, 0),
                node('Calf_' + side, (0, -0.43, 0), node('E_Foot_' + side, (0, -0.39, -0.01))),
            )

        chest = node(
            'E_Spine',
            (0, 0.18, 0),
            node('E_head', (0, 0.26, 0.01), node('E_head01', (0, 0.42, 0))),
            node('E_back', (0, 0.08, -0.14 * b)),
            arm('L', 1),
            arm('R', -1),
        )
        hips = node('Bip001', (0, 0.93, 0), node('Bip001_Spine', (0, 0.12, 0), chest), leg('L', 1), leg('R', -1))
        return [
            Node('DM_mount', children=[hips]),
            Node('E_Root'),
            node('E_top', (0, 2.05, 0)),
            node('Wing_E_top', (0, 2.7, 0)),
        ]


def pose(base=None, at=None, lift=None, **angles):
    """Degrees about x, y, z by bone; "arms", "fores", "thighs", "calves", "feet" are both sides, mirrored.

    Without `lift`, the hips' height, the lower foot stands on the ground. `at` moves the hips aside.
    """
    made = dict(base or {'at': (0, 0, 0), 'lift': None})
    if at:
        made['at'] = at
    if lift is not None:
        made['lift'] = lift
    both = {'arms': 'arm', 'fores': 'fore', 'thighs': 'thigh', 'calves': 'calf', 'feet': 'foot'}
    for name, angle in angles.items():
        angle = angle if isinstance(angle, tuple) else (angle, 0, 0)
        if name in both:
            made[both[name] + '_l'] = angle
            made[both[name] + '_r'] = (angle[0], -angle[1], -angle[2])
        else:
            made[name] = angle
    return made


STAND = pose(arms=(4, 0, 8), fores=-14, thighs=(0, 0, 3), feet=(0, 0, -3))
FIGHT = pose(
    hips=(0, -20, 0),
    spine=8,
    chest=(4, 14, 0),
    arm_l=(-29, 8, 14),
    fore_l=-80,
    arm_r=(-37, -11, -14),
    fore_r=-75,
    thigh_l=(-32, 2, 3),
    calf_l=34,
    foot_l=-2,
    thigh_r=(14, 1, -6),
    calf_r=20,
    foot_r=-30,
    head=(-6, 6, 0),
)
RIDE = pose(lift=0.1, spine=4, chest=2, arms=(-42, 4, 4), fores=-42, thighs=(-69, 28, 10), calves=78, feet=-4)
FLY = pose(lift=1.28, hips=8, spine=-4, arms=(19, -7, 21), fores=-20, thighs=(10, -1, 4), calves=22, feet=30, head=-5)
LIE = pose(lift=0.17, at=(0, 0, -0.35), hips=-88, arms=(-6, 0, 62), fores=-12, thighs=(-4, 0, 12), calves=6, feet=20)
HURT = pose(
    STAND,
    at=(0, 0, -0.05),
    spine=-14,
    chest=(-10, -12, 0),
    head=-12,
    arms=(-16, 9, 29),
    fores=-55,
    thighs=(-6, 0, 4),
    calves=16,
    feet=-8,
)
AIR = pose(
    lift=1.0,
    hips=-62,
    spine=-10,
    chest=-8,
    head=-14,
    arms=(-40, 0, 40),
    fores=-30,
    thighs=(-34, 0, 9),
    calves=36,
    feet=24,
)
KNEEL = pose(
    STAND,
    spine=26,
    chest=16,
    head=10,
    arms=(-62, 0, 8),
    fores=-34,
    thigh_l=(-92, 4, 4),
    calf_l=96,
    foot_l=-4,
    thigh_r=(-8, 0, -4),
    calf_r=104,
    foot_r=10,
)


def keys(*steps, soft=True):
    """Poses at moments from 0 to 1, with a smooth way from each to the next."""

    def at(part):
        for (start, a), (end, b) in zip(steps, steps[1:]):
            if part <= end:
                way = (part - start) / (end - start)
                return blended(a, b, smooth(way) if soft else way)
        return steps[-1][1]

    return at


def blended(a, b, part):
    made = {'at': mix(a['at'], b['at'], part), 'from': (a, b, part), 'lift': None}
    for bone in BONES:
        made[bone] = mix(a.get(bone, (0, 0, 0)), b.get(bone, (0, 0, 0)), part)
    return made


def wave(part, shift=0.0):
    return math.sin(2 * math.pi * (part + shift))


def breathing(base, deep=1.0):
    def at(part):
        w = wave(part) * deep
        made = pose(
            base,
            chest=add(base.get('chest', (0, 0, 0)), (-1.5 * w, 0, 0)),
            head=add(base.get('head', (0, 0, 0)), (w, 0, 0)),
        )
        for side, s in (('l', 1), ('r', -1)):
            made['arm_' + side] = add(base['arm_' + side], (2 * w, 0, 2 * s * w))
        made['sink'] = 0.006 * (1 - wave(part, 0.25)) * deep
        return made

    return at


def running(lean=12, arms=None, reach=46):
    def at(part):
        made = pose(
            hips=(0, 8 * wave(part), 0), spine=lean, chest=(4, -14 * wave(part), 0), head=(-lean, 6 * wave(part), 0)
        )
        for side, s, shift in (('l', 1, 0), ('r', -1, 0.5)):
            w = wave(part, shift)
            made['thigh_' + side] = (-8 + reach * w, 0, 2 * s)
            made['calf_' + side] = (14 + max(0.0, -wave(part, shift + 0.62)) * 62, 0, 0)
            made['foot_' + side] = (-8 - 12 * w, 0, 0)
            made['arm_' + side] = add(arms[side], (-10 * w, 0, 0)) if arms else (-39 * w, 6 * s * w, 9 * s)
            made['fore_' + side] = (-80, 0, 0)
        made['hop'] = 0.05 * abs(wave(part))
        return made

    return at


def riding(deep, lean):
    def at(part):
        w = wave(part)
        return pose(RIDE, lift=0.1 + deep * w, spine=lean + 60 * deep * w)

    return at


def flying(lean, kick):
    def at(part):
        w = wave(part)
        made = pose(
            FLY, lift=1.28 + 0.06 * w, hips=lean, head=(-5 - lean * 0.6, 0, 0), arms=(19 + 2 * w, -7, 21 + 3 * w)
        )
        made['thigh_l'], made['thigh_r'] = (14 - kick * w, 0, 4), (6 + kick * w, 0, -4)
        return made

    return at


def hit(base, hurt, peak=0.33):
    return keys((0, base), (peak, hurt), (1, base))


def swing(*steps, base=FIGHT):
    return keys((0, base), *steps, (1, base))


HIGH = pose(FIGHT, arm_r=(-158, -12, 27), fore_r=-52, chest=(-7, 29, 0))
CUT = pose(
    FIGHT, at=(0, 0, 0.1), arm_r=(-40, 4, 6), fore_r=-12, spine=18, chest=(16, -29, 0), thigh_l=(-44, 2, 3), calf_l=46
)
WIDE = pose(FIGHT, arm_r=(-62, -74, -17), fore_r=-33, chest=(0, -36, 0), hand_r=50)
ACROSS = pose(FIGHT, at=(0, 0, 0.05), arm_r=(-80, 36, -3), fore_r=-12, chest=(4, 42, 0), hand_r=72)
STAB = pose(
    FIGHT,
    at=(0, 0, 0.2),
    arm_r=(-86, 0, 2),
    fore_r=-4,
    chest=(6, -40, 0),
    hand_r=80,
    thigh_l=(-52, 2, 3),
    calf_l=52,
    thigh_r=(30, 1, -6),
    calf_r=8,
)
CALL = pose(STAND, arms=(-150, 0, 26), fores=-20, chest=-10, head=-16)
PUSH = pose(FIGHT, at=(0, 0, 0.1), arms=(-84, 6, 4), fores=-8, chest=10, spine=12)
CROUCH = pose(
    FIGHT,
    spine=30,
    chest=14,
    arms=(24, 0, 26),
    fores=-50,
    thigh_l=(-78, 2, 6),
    calf_l=92,
    foot_l=-14,
    thigh_r=(-40, 1, -8),
    calf_r=92,
    foot_r=-50,
)
PROUD = pose(
    STAND,
    hips=(0, -12, 0),
    chest=(-5, 8, 0),
    head=(0, 8, 0),
    arm_r=(10, 0, -24),
    fore_r=-70,
    arm_l=(4, 0, 12),
    fore_l=-18,
    thigh_r=(0, 0, -9),
    foot_r=(0, 0, 9),
)


def look_around(part):
    made = keys(
        (0, STAND),
        (0.5, STAND),
        (0.68, pose(STAND, arm_r=(-116, -20, 11), fore_r=-100, head=-5)),
        (0.82, pose(STAND, arm_r=(-116, -24, 11), fore_r=-104, head=-3)),
        (1, STAND),
    )(part)
    turning = 30 * smooth(min(part / 0.12, (0.68 - part) / 0.12)) * -math.sin(2 * math.pi * min(part / 0.66, 1))
    made['head'], made['chest'] = add(made['head'], (0, turning, 0)), add(made['chest'], (0, turning / 3, 0))
    return made


def whirl(part):
    made = keys((0, FIGHT), (0.25, WIDE), (0.75, ACROSS), (1, FIGHT))(part)
    made['hips'] = add(made['hips'], (0, 360 * smooth((part - 0.2) / 0.6), 0))
    return made


def leap(part):
    made = keys((0, FIGHT), (0.25, CROUCH), (0.5, HIGH), (0.7, CUT), (1, FIGHT))(part)
    made['hop'] = 0.9 * max(0.0, math.sin(math.pi * (part - 0.25) / 0.42)) if 0.25 < part < 0.67 else 0
    return made


def changing(part):
    made = keys((0, STAND), (0.35, CALL), (0.8, CALL), (1, STAND))(part)
    made['hips'] = (0, 360 * smooth((part - 0.15) / 0.75), 0)
    made['hop'] = 0.12 * smooth(part / 0.3) * smooth((1 - part) / 0.15)
    return made


def dizzy(part):
    made = pose(
        STAND,
        spine=(14 + 4 * wave(part), 0, 7 * wave(part, 0.25)),
        head=(12, 14 * wave(part), 10 * wave(part, 0.25)),
        arms=(6 + 6 * wave(part), 0, 8),
        thighs=(-8, 0, 6),
        calves=16,
        feet=(-8, 0, -6),
    )
    return made


def gather(part):
    made = pose(KNEEL)
    for side, shift in (('l', 0), ('r', 0.5)):
        made['arm_' + side] = add(KNEEL['arm_' + side], (12 * wave(part, shift), 0, 0))
    return made


LOOP = True
# Name, seconds, the pose at each part of it, whether it goes round, keys.
CLIPS = [
    ('stand', 2.4, breathing(STAND), LOOP, 8),
    ('idle', 3.2, look_around, False, 16),
    ('run', 0.64, running(), LOOP, 10),
    ('attack_stand', 1.6, breathing(FIGHT), LOOP, 8),
    ('attack_run', 0.6, running(16, {'l': (-29, 8, 14), 'r': (-41, -11, -12)}), LOOP, 10),
    ('mount_stand', 2.4, riding(0.008, 4), LOOP, 6),
    ('mount_run', 0.6, riding(0.05, 14), LOOP, 6),
    ('fly_stand', 2.0, flying(8, 4), LOOP, 8),
    ('fly_run', 1.0, flying(48, 10), LOOP, 8),
    ('mount_hit001', 0.4, hit(RIDE, pose(RIDE, spine=-18, head=-14, arms=(-19, 8, 22))), False, 5),
    ('fly_hit001', 0.4, hit(FLY, pose(FLY, lift=1.23, at=(0, 0, -0.08), spine=-20, head=-14)), False, 5),
    ('hit001', 0.4, hit(STAND, HURT), False, 6),
    (
        'hit002',
        0.5,
        hit(
            STAND,
            pose(
                HURT,
                spine=28,
                chest=(14, 8, 0),
                head=12,
                arms=(-34, 8, 12),
                fores=-70,
                thighs=(-26, 2, 4),
                calves=40,
                feet=-14,
            ),
        ),
        False,
        6,
    ),
    ('hit006', 0.6, keys((0, AIR), (0.4, pose(AIR, hips=(-80, 30, 20), arms=(-70, 0, 60))), (1, AIR)), False, 6),
    (
        'hit010',
        1.4,
        keys((0, STAND), (0.12, HURT), (0.35, AIR), (1, pose(AIR, hips=-84, arms=(-20, 0, 70)))),
        False,
        10,
    ),
    ('hit011', 0.5, keys((0, AIR), (1, pose(AIR, hips=-84, arms=(-60, 0, 50), lift=0.8))), False, 5),
    (
        'hit012',
        1.2,
        keys((0, pose(AIR, hips=-84, lift=0.4)), (0.1, LIE), (0.5, LIE), (0.78, CROUCH), (1, STAND)),
        False,
        12,
    ),
    (
        'hit013',
        0.4,
        keys((0, AIR), (0.4, pose(AIR, spine=-30, head=-26, arms=(-70, 0, 60), thighs=(-60, 0, 9))), (1, AIR)),
        False,
        5,
    ),
    ('hit014', 1.4, dizzy, LOOP, 10),
    (
        'die001',
        1.1,
        keys(
            (0, STAND),
            (0.2, HURT),
            (0.45, pose(HURT, calves=70, thighs=(-30, 0, 6), feet=-20, spine=-24)),
            (0.8, pose(LIE, lift=0.15)),
            (0.88, pose(LIE, lift=0.2)),
            (1, LIE),
        ),
        False,
        12,
    ),
    ('open', 1.6, gather, LOOP, 8),
    ('fit', 1.0, changing, False, 14),
    ('attack001', 0.7, swing((0.25, HIGH), (0.45, CUT), (0.6, CUT)), False, 9),
    ('attack002', 0.7, swing((0.28, WIDE), (0.5, ACROSS), (0.65, ACROSS)), False, 9),
    (
        'attack003',
        0.8,
        swing(
            (0.3, pose(FIGHT, at=(0, 0, -0.08), arm_r=(20, -20, -10), fore_r=-96, chest=(2, 34, 0))),
            (0.45, STAB),
            (0.65, STAB),
        ),
        False,
        9,
    ),
    ('skill001', 1.0, whirl, False, 16),
    ('skill002', 1.1, leap, False, 16),
    ('skill003', 1.2, swing((0.4, CALL), (0.55, CALL), (0.68, PUSH), (0.85, PUSH)), False, 10),
    ('enter001', 1.4, keys((0, CROUCH), (0.3, CROUCH), (0.55, CALL), (0.7, CALL), (1, PROUD)), False, 12),
    ('enter001_standby', 2.4, breathing(PROUD), LOOP, 8),
    ('standby', 2.4, breathing(PROUD), LOOP, 8),
]
WIND_UP = (
    'prepare001',
    2.0,
    keys(
        (0, FIGHT),
        (0.3, pose(CROUCH, arms=(-20, 0, 60), fores=-100)),
        (0.9, pose(CALL, arms=(-165, 0, 18), chest=-18, head=-20)),
        (1, CALL),
    ),
    False,
    12,
)
ROAR = (
    'attack004',
    1.2,
    swing(
        (0.3, pose(FIGHT, chest=-20, head=-26, arms=(-30, 0, 70), fores=-60)),
        (0.7, pose(FIGHT, chest=-16, head=-30, arms=(-36, 0, 76), fores=-50)),
        base=FIGHT,
    ),
    False,
    10,
)
EXPLAIN = pose(STAND, arm_r=(-34, -16, -10), fore_r=-82, chest=(0, 6, 0), head=(4, 8, 0))
OFFER = pose(STAND, arms=(-30, 14, 16), fores=-68, chest=(2, -6, 0), head=(-4, -8, 0))
SHOW = pose(STAND, hips=(0, -10, 0), arm_r=(-88, -18, -4), fore_r=-4, chest=(0, -12, 0), head=(0, 12, 0))
# How villagers talk in cut-scenes.
GESTURES = [
    (
        'talk',
        3.0,
        keys((0, STAND), (0.16, EXPLAIN), (0.3, EXPLAIN), (0.5, OFFER), (0.66, OFFER), (0.84, EXPLAIN), (1, STAND)),
        False,
        16,
    ),
    ('point', 2.0, keys((0, STAND), (0.25, SHOW), (0.8, SHOW), (1, STAND)), False, 10),
]
# Metres ahead that a clip carries its body. The game stretches them to where the skill or the hit leads.
WAYS = {
    'hit001': -0.4,
    'hit002': -0.8,
    'hit006': -1.5,
    'hit010': -1.5,
    'hit011': -1.2,
    'hit012': -2.0,
    'hit013': -0.5,
    'attack001': 0.3,
    'attack002': 3.0,
    'attack003': 0.5,
    'skill001': 1.0,
    'skill002': 4.0,
    'skill003': 0.5,
}


def height(build, made):
    """Where the hips are, so that the lower foot stands."""
    if 'from' in made:
        a, b, part = made['from']
        if a['lift'] is not None or b['lift'] is not None:
            return height(build, a) + (height(build, b) - height(build, a)) * part
    if made['lift'] is not None:
        return made['lift'] * build.tall
    low = 0
    for side in 'lr':
        thigh, calf = turn(*made.get('thigh_' + side, (0, 0, 0))), turn(*made.get('calf_' + side, (0, 0, 0)))
        sole = add(turned(thigh, (0, -build.thigh, 0)), turned(times(thigh, calf), (0, -build.calf, 0)))
        foot = times(times(thigh, calf), turn(*made.get('foot_' + side, (0, 0, 0))))
        toe, heel = turned(foot, (0, -build.ankle, 0.16)), turned(foot, (0, -build.ankle, -0.05))
        low = min(low, sole[1] + min(toe[1], heel[1]))
    return 0.03 * build.tall - low + made.get('hop', 0) - made.get('sink', 0)


def clip(build, name, seconds, at, loop, count):
    moments = [i / count for i in range(count + 1)]
    poses = [at(part) for part in moments]
    tracks = {
        (bone, 'rotation'): [turn(*made.get(short, (0, 0, 0))) for made in poses]
        for short, bone in BONES.items()
        if short != 'hand_l'
    }
    tracks[('Bip001', 'translation')] = [(made['at'][0], height(build, made), made['at'][2]) for made in poses]
    return Clip(name, [part * seconds for part in moments], tracks, loop)


def clips(build, *more):
    return [clip(build, *row) for row in (*CLIPS, *more)]
