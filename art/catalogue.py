"""What is made: a path in content/ with the bytes of a model, or with the JSON of a template."""
import beasts
import effects
import ground
import interface
import music
import outfits
import people
import sounds
import things
import tiles
from gltf import Node, pack
from shapes import rgb

PERSON, BRUTE = people.Build(), people.Build(1.12, 1.45)
# Animals to fight: their model's name with the beast, its tag, and how wide and high arrows and fingers meet it.
PREY = {'GreyWolf': ('Wolf', 'monster', 0.4, 1.1), 'DireWolf': ('Wolf', 'boss', 0.4, 1.1)}


def walker(outfit, build, clips=(), fine=True):
    return pack(
        [*build.nodes(), Node('body', mesh=outfits.body(outfit, build, fine), bones=list(people.BONES.values()))], clips
    )


def ways(clips):
    """Where clips carry their body: eased, so that it goes straight there however it is turned and stretched."""

    def curve(seconds, metres):
        return [[0, 0, 0], [seconds, metres, 0]]

    return {
        'type': 'Orvex.AnimationCurveData',
        'm_listCurveData': [
            {
                'strAnimationName': name,
                'x': curve(seconds, 0),
                'y': curve(seconds, 0),
                'z': curve(seconds, people.WAYS[name]),
            }
            for name, seconds in clips
            if name in people.WAYS
        ],
    }


def solid(radius, height):
    """What arrows hit and fingers touch."""
    return {'type': 'CapsuleCollider', 'center': [0, height / 2, 0], 'radius': radius, 'height': height}


def dressed(name, outfit, build, source, more=(), agent=None, tag=None, others=()):
    """A body that takes its clips from another model, and those of the paths `others`; and its simple form for crowded
    maps. The tag tells what a finger has touched; NPCs get theirs by the game."""
    clips = [row[0] for row in (*people.CLIPS, *more)]
    paths = [*(f'Models/{source}:{clip}' for clip in clips), *others]
    player = {'type': 'ClipPlayer', 'clips': paths, 'defaultClip': 'stand'}
    components = [player, ways(row[:2] for row in (*people.CLIPS, *more))]
    parts = {}
    collider = solid(0.35 * build.broad, 1.8 * build.tall)
    if agent:
        components.append({'type': agent, 'enabled': False})
        # The game has layers of its own for the drawn parts of players, by which gates of the world know them.
        parts = {'children': [{'name': 'body', 'tag': 'player', 'components': [collider]}]}
    else:
        components.append(collider)
        parts = {'tag': tag} if tag else {}
    for suffix, fine in (('', True), ('_pvp', False)):
        yield f'Models/Meshes/{name}{suffix}.glb', walker(outfit, build, fine=fine)
        yield f'Models/{name}{suffix}.json', {
            'name': name,
            'template': f'Models/Meshes/{name}{suffix}',
            'components': components,
            **parts,
        }


def same(name):
    """What is simple anyway looks the same on crowded maps."""
    return f'Models/{name}_pvp.json', {'name': name, 'template': f'Models/{name}'}


def bodies():
    yield 'Models/Hero.glb', walker(outfits.WARRIOR, PERSON, people.clips(PERSON))
    yield 'Models/Monster.glb', walker(outfits.GOBLIN, BRUTE, people.clips(BRUTE, people.WIND_UP, people.ROAR))
    yield from (same('Hero'), same('Monster'))
    for name, outfit in {**outfits.JOBS, **outfits.clothes()}.items():
        yield from dressed(name, outfit, PERSON, 'Hero', agent='Orvex.PlayerAgent')
    yield 'Models/Gestures.glb', pack(PERSON.nodes(), [people.clip(PERSON, *row) for row in people.GESTURES])
    gestures = [f'Models/Gestures:{row[0]}' for row in people.GESTURES]
    for name, outfit in {'Villager': outfits.VILLAGER, **outfits.NPCS}.items():
        yield from dressed(name, outfit, PERSON, 'Hero', others=gestures)
    for name, outfit in outfits.MONSTERS.items():
        tag = 'boss' if name == 'Chieftain' else 'monster'
        yield from dressed(name, outfit, BRUTE, 'Monster', (people.WIND_UP, people.ROAR), tag=tag)
    for name, beast in {'Horse': beasts.HORSE, **beasts.STEEDS, **beasts.KINDS}.items():
        yield f'Models/{name}.glb', pack(
            [*beast.nodes(), Node('body', mesh=beast.mesh(), bones=beast.bones())], beast.clips()
        )
        yield same(name)
    for name, (beast, tag, radius, height) in PREY.items():
        clips = [(clip.name, clip.times[-1]) for clip in beasts.KINDS[beast].clips()]
        yield f'Models/{name}.json', {
            'name': name,
            'template': f'Models/{beast}',
            'tag': tag,
            'components': [ways(clips), solid(radius, height)],
        }
        yield same(name)
    # A player in this shape can be hit and touched as in its own.
    yield 'Models/FoxShape.json', {
        'name': 'FoxShape',
        'template': 'Models/Fox',
        'children': [{'name': 'body', 'tag': 'player', 'components': [solid(0.35, 0.9)]}],
    }
    yield same('FoxShape')


def carried():
    for name, mesh in {
        'Sword': things.sword(),
        'Fang': things.fang(),
        'Bow': things.bow(),
        'Staff': things.staff(),
        'StarSword': things.sword(things.STAR, things.NIGHT, 1.2, 0.08),
        'StarBow': things.bow(things.STAR, things.NIGHT, 1.7),
        'StarStaff': things.staff(things.NIGHT, things.STAR, 1.6),
    }.items():
        yield f'Models/{name}.glb', pack([Node(name, mesh=mesh)])
        yield same(name)
    yield 'Models/Blades.glb', pack(things.pair())
    yield 'Models/StarBlades.glb', pack(things.pair(things.STAR, things.NIGHT, 0.95, 0.065))
    for name, (nodes, clips) in {
        'LeafWings': things.wings(rgb('8fd06a'), rgb('4f9a4a')),
        'HeronWings': things.wings(rgb('ffffff'), rgb('a9c8ea'), 7, 1.15),
        'MagicGourd': things.gourd(),
        'MagicFan': things.fan(),
        'Formation': effects.SHAPES['Formation'](),
        'FormationFire': effects.SHAPES['FormationFire'](),
    }.items():
        yield f'Models/{name}.glb', pack(nodes, clips)
        yield same(name)
    yield same('Blades')
    yield same('StarBlades')


def places():
    for name, mesh in {
        'Crate': things.crate(),
        'Coins': things.coins(),
        'Rock': things.rock(),
        'Tree': things.fir(),
        'Oak': things.leafy(),
        'Cherry': things.leafy('f2a3b8', 4),
        'Bush': things.bush(),
        'Grass': things.grass(),
        'House': things.house(),
        'Inn': things.house('e6d9c8', '4f7f9a', 3.4, 7.0, 5.0),
        'Well': things.well(),
        'Wall': things.wall(),
        'Fence': things.fence(),
        'Lantern': things.lantern(),
        'Pedestal': things.pedestal(),
        'Cube': things.cube(),
        'Quad': things.quad(),
        'Ground': ground.land(ground.meadow, fine=lambda x, z: ground.shore(x, z) > -1.5),
    }.items():
        yield f'Models/{name}.glb', pack([Node(name, mesh=mesh)])
    for name, (nodes, clips) in {
        'Moonleaf': ([Node('Moonleaf', mesh=things.plant()), Node('E_top', (0, 0.8, 0))], []),
        'Crystal': ([Node('Crystal', mesh=things.ore()), Node('E_top', (0, 1, 0))], []),
        'Chest': things.chest(),
        'Door': things.door(),
        'Portal': things.portal(),
        'Trap': things.trap(),
        'Cart': things.cart(),
        'BannerGreen': things.banner(rgb('4f9a4a')),
        'BannerRed': things.banner(rgb('c23b3b')),
    }.items():
        yield f'Models/{name}.glb', pack(nodes, clips)


def breakable():
    """The whole crate over its pieces, which wait for a blow."""
    size = 0.9
    mesh, bones = things.crate_pieces(size)
    yield 'Models/Meshes/CratePieces.glb', pack(
        [*bones, Node('pieces', mesh=mesh, bones=[bone.name for bone in bones])]
    )
    physics = [
        {'type': 'Body', 'kinematic': True, 'gravity': False},
        {'type': 'BoxCollider', 'size': [size * 0.48] * 3},
    ]
    # Files of the engine have +x to the right.
    pieces = [{'name': bone.name, 'position': [-bone.at[0], *bone.at[1:]], 'components': physics} for bone in bones]
    skin = {
        'type': 'SkinnedRenderer',
        'mesh': 'Models/Meshes/CratePieces:pieces',
        'materials': ['Material/Plain'],
        'bones': [bone.name for bone in bones],
    }
    yield 'Models/BreakableCrate.json', {
        'name': 'BreakableCrate',
        'layer': 'broked',
        'components': [{'type': 'Orvex.CBrokenObject', 'm_staticMesh': 'whole', 'm_skinMesh': 'broken'}],
        'children': [
            {
                'name': 'whole',
                'layer': 'broked',
                'components': [{'type': 'MeshRenderer', 'mesh': 'Models/Crate', 'materials': ['Material/Plain']}],
            },
            {'name': 'broken', 'active': False, 'components': [skin]},
            *pieces,
        ],
    }


def files():
    yield from interface.files()
    yield from sounds.files()
    yield from music.files()
    yield from tiles.files()
    yield 'Models/Effects/Band.glb', pack([Node('Band', mesh=tiles.band())])
    yield from breakable()
    yield from bodies()
    yield from carried()
    yield from places()
    for name, shape in effects.SHAPES.items():
        if not name.startswith('Formation'):
            yield f'Models/Effects/{name}.glb', pack(*shape())
