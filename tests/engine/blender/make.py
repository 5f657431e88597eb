"""Makes what is in this folder: `blender -b -P make.py`. A figure, its clips and some props, exported both ways, and how
Blender itself draws them."""
import math
from pathlib import Path

import bmesh
import bpy
from mathutils import Vector

FOLDER = Path(__file__).parent
CUBE = ((0, 1, 3, 2), (4, 6, 7, 5), (0, 4, 5, 1), (2, 3, 7, 6), (0, 2, 6, 4), (1, 5, 7, 3))

bpy.ops.wm.read_factory_settings(use_empty=True)
scene = bpy.context.scene
scene.render.fps = 24


def picture(name, color):
    image = bpy.data.images.new(name, 32, 32, alpha=True)
    image.pixels = [x for v in range(32) for u in range(32) for x in color(u / 32, v / 32)]
    image.filepath_raw, image.file_format = bpy.app.tempdir + name + '.png', 'PNG'
    image.save()
    return image


def quarters(u, v):
    """Four colours, each with a white corner that tells how it is turned."""
    color = ((0.8, 0.3, 0.25), (0.25, 0.45, 0.8), (0.9, 0.75, 0.5), (0.35, 0.6, 0.3))[int(u * 2) + 2 * int(v * 2)]
    return (1, 1, 1, 1) if u * 2 % 1 < 0.3 and v * 2 % 1 > 0.7 else (*color, 1)


def leaf(u, v):
    away = math.hypot(u - 0.5, v - 0.5)
    return (0.3, 0.7, 0.2, 1 if away < 0.4 else 0)


def material(name, color=(1, 1, 1, 1), image=None, emission=None, cutoff=None):
    made = bpy.data.materials.new(name)
    made.use_nodes = True
    made.use_backface_culling = not cutoff
    surface = made.node_tree.nodes['Principled BSDF']
    surface.inputs['Base Color'].default_value = color
    surface.inputs['Roughness'].default_value, surface.inputs['Specular'].default_value = 1, 0
    if emission:
        surface.inputs['Emission'].default_value = emission
    if image:
        texture = made.node_tree.nodes.new('ShaderNodeTexImage')
        texture.image, texture.interpolation = image, 'Linear'
        made.node_tree.links.new(texture.outputs['Color'], surface.inputs['Base Color'])
        if cutoff:
            made.node_tree.links.new(texture.outputs['Alpha'], surface.inputs['Alpha'])
            made.blend_method, made.alpha_threshold = 'CLIP', cutoff
    return made


def mesh(name, points, faces, surface, quarter=None):
    made = bpy.data.meshes.new(name)
    made.from_pydata(points, [] if faces else [(0, 1)], faces)
    for i, corner in enumerate(made.uv_layers.new(name='UVMap').data if faces else ()):
        place = ((0, 0), (1, 0), (1, 1), (0, 1))[i % 4]
        q = quarter[i // 24] if quarter else 0
        corner.uv = (q % 2 / 2 + place[0] / 2, q // 2 / 2 + place[1] / 2) if quarter else place
    shape = bmesh.new()
    shape.from_mesh(made)
    bmesh.ops.recalc_face_normals(shape, faces=shape.faces)
    shape.to_mesh(made)
    shape.free()
    made.materials.append(surface)
    return made


def box(low, high, lean=0):
    return [(x + (lean if z == high[2] else 0), y, z) for x in (low[0], high[0]) for y in (low[1], high[1]) for z in (low[2], high[2])]


def put(name, data, at=(0, 0, 0), scale=(1, 1, 1)):
    thing = bpy.data.objects.new(name, data)
    scene.collection.objects.link(thing)
    thing.location, thing.scale = at, scale
    return thing


# The figure: bone, its ends, its parent, its box and the quarter of the picture.
PARTS = (
    ('Hips', (0, 0, 1.0), (0, 0, 1.2), None, (-0.2, -0.12, 0.95), (0.2, 0.12, 1.2), 1),
    ('Spine', (0, 0, 1.2), (0, 0, 1.6), 'Hips', (-0.25, -0.14, 1.2), (0.25, 0.14, 1.6), 0),
    ('Head', (0, 0, 1.6), (0, 0, 1.95), 'Spine', (-0.15, -0.17, 1.62), (0.15, 0.13, 1.95), 2),
    ('Arm.L', (0.25, 0, 1.5), (0.75, 0, 1.5), 'Spine', (0.27, -0.07, 1.43), (0.8, 0.07, 1.57), 2),
    ('Arm.R', (-0.25, 0, 1.5), (-0.75, 0, 1.5), 'Spine', (-0.8, -0.07, 1.43), (-0.27, 0.07, 1.57), 3),
    ('Leg.L', (0.12, 0, 1.0), (0.12, 0, 0.05), 'Hips', (0.03, -0.09, 0), (0.21, 0.09, 0.95), 1),
    ('Leg.R', (-0.12, 0, 1.0), (-0.12, 0, 0.05), 'Hips', (-0.21, -0.09, 0), (-0.03, 0.09, 0.95), 3),
)
paint = material('paint', image=picture('hero paint', quarters))
rig = put('Rig_Medium', bpy.data.armatures.new('Rig_Medium'))
bpy.context.view_layer.objects.active = rig
bpy.ops.object.mode_set(mode='EDIT')
for name, head, tail, parent, *_ in PARTS:
    bone = rig.data.edit_bones.new(name)
    bone.head, bone.tail = head, tail
    bone.parent = rig.data.edit_bones[parent] if parent else None
bpy.ops.object.mode_set(mode='OBJECT')
points = [point for part in PARTS for point in box(part[4], part[5])]
faces = [[8 * i + corner for corner in face] for i in range(len(PARTS)) for face in CUBE]
body = put('Hips', mesh('Knight', points, faces, paint, [part[6] for part in PARTS]))  # named like a bone
body.parent = rig
for i, part in enumerate(PARTS):
    body.vertex_groups.new(name=part[0]).add(range(8 * i, 8 * i + 8), 1, 'REPLACE')
body.modifiers.new('Armature', 'ARMATURE').object = rig


def clip(name, poses):
    """Turns in degrees by frame and bone. It begins at frame 1, as Blender's do."""
    action = rig.animation_data.action = bpy.data.actions.new('Rig_Medium|' + name)
    for frame, pose in poses.items():
        for bone in rig.pose.bones:
            bone.rotation_mode = 'XYZ'
            bone.rotation_euler = [math.radians(x) for x in pose.get(bone.name, (0, 0, 0))]
            bone.keyframe_insert('rotation_euler', frame=frame)
    track = rig.animation_data.nla_tracks.new()
    track.name, track.mute = action.name, True
    track.strips.new(action.name, 1, action)
    return action


rig.animation_data_create()
rest = {'Arm.L': (0, 0, -70), 'Arm.R': (0, 0, 70)}
left = {'Leg.L': (-40, 0, 0), 'Leg.R': (40, 0, 0), 'Arm.L': (50, 0, -60), 'Arm.R': (-50, 0, 60), 'Spine': (12, 0, 0)}
right = {'Leg.L': (40, 0, 0), 'Leg.R': (-40, 0, 0), 'Arm.L': (-50, 0, -60), 'Arm.R': (50, 0, 60), 'Spine': (12, 0, 0)}
blow = {**rest, 'Spine': (-25, 20, 10), 'Head': (-20, 0, 0), 'Arm.R': (0, 60, 20)}
clips = {
    'stand': clip('Idle_A', {1: rest, 7: {**rest, 'Spine': (6, 0, 0), 'Head': (0, 15, 0)}, 13: rest}),
    'run': clip('Running_A', {1: left, 7: right, 13: left}),
    'hit': clip('Hit_A', {1: rest, 7: blow, 13: rest}),
}
clips['run']['loop'] = True
rig.animation_data.action = None

leaning = mesh('leaning', box((-0.2, -0.2, 0), (0.2, 0.2, 0.4), 0.2), CUBE, paint)
stone = material('stone', (0.2, 0.2, 0.2, 1))
lamp = material('lamp', (0, 0, 0, 1), emission=(0.8, 0.3, 0.02, 1))
leaves = material('leaf', image=picture('leaf', leaf), cutoff=0.6)
props = [
    put('Leaning', leaning, (1.0, 0, 0)),
    put('Mirrored', leaning, (1.0, 0, 0.9), (-1, 1, 1)),
    put('Stone', mesh('stone', box((-0.2, -0.2, 0), (0.2, 0.2, 0.4)), CUBE, stone), (-1.1, 0, 0)),
    put('Lamp', mesh('lamp', box((-0.1, -0.1, 0), (0.1, 0.1, 0.2)), CUBE, lamp), (-1.1, 0, 0.45)),
    put('Leaf', mesh('leaf', [(-0.3, 0, 0), (0.3, 0, 0), (0.3, 0, 0.6), (-0.3, 0, 0.6)], [(0, 1, 2, 3)], leaves), (-1.1, 0, 0.9)),
    put('Rope', mesh('rope', [(0, 0, 0), (0, 0, 1)], [], paint), (1.3, 0, 0)),
]

for kind, folder in (('GLB', 'glb'), ('GLTF_SEPARATE', 'gltf')):
    (FOLDER / folder).mkdir(exist_ok=True)
    for name, things in (('Knight', [rig, body]), ('Moves', [rig]), ('Props', props)):
        bpy.ops.object.select_all(action='DESELECT')
        for thing in things:
            thing.select_set(True)
        bpy.ops.export_scene.gltf(
            filepath=str(FOLDER / folder / name),
            export_format=kind,
            use_selection=True,
            export_animations=name == 'Moves',
            export_extras=True,
            use_mesh_edges=True,
        )

camera = put('Camera', bpy.data.cameras.new('Camera'), (1.5, -6, 2.6))
camera.data.type, camera.data.ortho_scale = 'ORTHO', 3.2
camera.rotation_euler = (Vector((0, 0, 0.9)) - camera.location).to_track_quat('-Z', 'Y').to_euler()
sun = put('Sun', bpy.data.lights.new('Sun', 'SUN'))
sun.data.energy, sun.data.angle, sun.data.use_shadow = 2.2, 0, False
sun.rotation_euler = (math.radians(45), 0, math.radians(20))
scene.camera, scene.world = camera, bpy.data.worlds.new('World')
scene.world.use_nodes = True
scene.world.node_tree.nodes['Background'].inputs[0].default_value = (0.2, 0.2, 0.2, 1)
scene.render.engine, scene.cycles.samples, scene.cycles.max_bounces = 'CYCLES', 16, 0
scene.cycles.use_denoising, scene.render.dither_intensity = False, 0
scene.view_settings.view_transform = 'Standard'
scene.render.resolution_x, scene.render.resolution_y = 200, 160
for name, action in clips.items():
    rig.animation_data.action = action
    scene.frame_set(7)
    scene.render.filepath = str(FOLDER / (name + '.png'))
    bpy.ops.render.render(write_still=True)
