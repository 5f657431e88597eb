"""Writes models as glTF binaries. The same input gives the same bytes: numbers are rounded before they are packed."""
import json
import math
import struct
from dataclasses import dataclass, field

BYTE, SHORT, WORD, FLOAT = (5121, 'B', 255), (5122, 'h', 32767), (5123, 'H', 65535), (5126, 'f', 0)
SIZES = {'SCALAR': 1, 'VEC3': 3, 'VEC2': 2, 'VEC4': 4, 'MAT4': 16}


@dataclass
class Node:
    name: str
    at: tuple = (0, 0, 0)
    children: list = field(default_factory=list)
    mesh: object = None  # a shapes.Mesh
    bones: list = None  # names, for a mesh that is bound to them
    rotation: tuple = None


@dataclass
class Clip:
    """`tracks` has for a node's name and "rotation", "translation" or "scale" one value for each of the times."""

    name: str
    times: list
    tracks: dict
    loop: bool = False


def linear(channel):
    """Files hold linear light; colours are chosen by eye, as a screen shows them."""
    return channel / 12.92 if channel <= 0.04045 else ((channel + 0.055) / 1.055) ** 2.4


class _File:
    def __init__(self):
        self.json = {
            'asset': {'version': '2.0', 'generator': 'art/make'},
            'scene': 0,
            'scenes': [{'nodes': []}],
            'nodes': [],
            'meshes': [],
            'materials': [],
            'skins': [],
            'animations': [],
            'accessors': [],
            'bufferViews': [],
            'buffers': [],
        }
        self.views = []
        self.clip_view = None  # all animations share one: thousands of views would be larger than what they show
        self.known = {}

    def view(self, data, **more):
        self.views.append(bytearray(data))
        self.json['bufferViews'].append({'buffer': 0, **more})
        return len(self.views) - 1

    def accessor(self, values, shape, kind, target=None, limits=False, whole=False, clip=False):
        code, letter, most = kind
        flat = [x for value in values for x in (value if shape != 'SCALAR' else (value,))]
        if whole:
            numbers = flat
        elif most:
            numbers = [int(math.floor(x * most + 0.5)) for x in flat]
        else:
            numbers = [round(x, 4) + 0.0 for x in flat]
        data = struct.pack('<%d%s' % (len(numbers), letter), *numbers)
        key = (data, shape, code, target, limits)
        if key in self.known:
            return self.known[key]
        entry = {'componentType': code, 'count': len(values), 'type': shape}
        if most and not whole:
            entry['normalized'] = True
        if limits:
            each = SIZES[shape]
            floats = struct.unpack('<%df' % len(numbers), data)
            entry['min'] = [min(floats[i::each]) for i in range(each)]
            entry['max'] = [max(floats[i::each]) for i in range(each)]
        if clip:
            if self.clip_view is None:
                self.clip_view = self.view(b'')
            entry['bufferView'] = self.clip_view
            entry['byteOffset'] = len(self.views[self.clip_view])
            self.views[self.clip_view] += data
        else:
            entry['bufferView'] = self.view(data, **({'target': target} if target else {}))
        self.json['accessors'].append(entry)
        self.known[key] = len(self.json['accessors']) - 1
        return self.known[key]

    def material(self, surface):
        entry = {'name': surface.name, 'pbrMetallicRoughness': {'metallicFactor': 0}}
        if surface.blended:
            entry['alphaMode'] = 'BLEND'
        if surface.both_sides:
            entry['doubleSided'] = True
        if surface.shader:
            entry['extras'] = {'shader': surface.shader}
        if entry not in self.json['materials']:
            self.json['materials'].append(entry)
        return self.json['materials'].index(entry)

    def mesh(self, name, mesh, bones):
        colours = [tuple(linear(x) for x in colour[:3]) + colour[3:] for colour in mesh.colours]
        attributes = {'POSITION': self.accessor(mesh.points, 'VEC3', FLOAT, 34962, limits=True)}
        if mesh.surface.lit:
            attributes['NORMAL'] = self.accessor(mesh.normals, 'VEC3', FLOAT, 34962)
        if mesh.uvs:
            attributes['TEXCOORD_0'] = self.accessor(mesh.uvs, 'VEC2', FLOAT, 34962)
        if any(colour != (1, 1, 1, 1) for colour in mesh.colours):
            attributes['COLOR_0'] = self.accessor(colours, 'VEC4', WORD, 34962)
        if bones:
            places, shares = [], []
            for bind in mesh.binds:
                most = sorted(bind.items(), key=lambda item: -item[1])[:4]
                parts = [int(round(share * 255)) for _, share in most]
                parts[0] += 255 - sum(parts)
                gap = [0] * (4 - len(most))
                places.append([bones.index(bone) for bone, _ in most] + gap)
                shares.append([part / 255 for part in parts] + gap)
            attributes['JOINTS_0'] = self.accessor(places, 'VEC4', BYTE, 34962, whole=True)
            attributes['WEIGHTS_0'] = self.accessor(shares, 'VEC4', BYTE, 34962)
        corners = [corner for triangle in mesh.triangles for corner in triangle]
        self.json['meshes'].append(
            {
                'name': name,
                'primitives': [
                    {
                        'attributes': attributes,
                        'indices': self.accessor(corners, 'SCALAR', WORD, 34963, whole=True),
                        'material': self.material(mesh.surface),
                    }
                ],
            }
        )
        return len(self.json['meshes']) - 1

    def animation(self, clip, places):
        samplers, channels = [], []
        for (node, path), values in sorted(clip.tracks.items(), key=lambda item: (places[item[0][0]], item[0][1])):
            times = clip.times
            if all(value == values[0] for value in values):
                # The first track keeps the clip's length, whatever moves.
                times = [0.0] if channels else [0.0, clip.times[-1]]
                values = values[: len(times)]
            sampler = {
                'input': self.accessor(times, 'SCALAR', FLOAT, limits=True, clip=True),
                'output': self.accessor(
                    values, 'VEC4' if path == 'rotation' else 'VEC3', SHORT if path == 'rotation' else FLOAT, clip=True
                ),
            }
            if sampler not in samplers:
                samplers.append(sampler)
            channels.append({'sampler': samplers.index(sampler), 'target': {'node': places[node], 'path': path}})
        entry = {'name': clip.name, 'samplers': samplers, 'channels': channels}
        if clip.loop:
            entry['extras'] = {'loop': True}
        self.json['animations'].append(entry)

    def pack(self):
        data = bytearray()
        for view, entry in zip(self.views, self.json['bufferViews']):
            data += b'\0' * (-len(data) % 4)
            entry['byteOffset'], entry['byteLength'] = len(data), len(view)
            data += view
        data += b'\0' * (-len(data) % 4)
        self.json['buffers'] = [{'byteLength': len(data)}]
        text = json.dumps({key: value for key, value in self.json.items() if value != []}, separators=(',', ':'))
        text = text.encode() + b' ' * (-len(text) % 4)
        return (
            struct.pack('<4sII', b'glTF', 2, 28 + len(text) + len(data))
            + struct.pack('<I4s', len(text), b'JSON')
            + text
            + struct.pack('<I4s', len(data), b'BIN\0')
            + bytes(data)
        )


def pack(roots, clips=()):
    """The bytes of a model with these nodes at its root."""
    file = _File()
    nodes, places, origins = file.json['nodes'], {}, {}

    def place(node, origin):
        index = places[node.name] = len(nodes)
        origin = origins[node.name] = tuple(x + y for x, y in zip(origin, node.at))
        entry = {'name': node.name}
        nodes.append(entry)
        if any(node.at):
            entry['translation'] = [round(x, 4) for x in node.at]
        if node.rotation:
            entry['rotation'] = [round(x, 5) for x in node.rotation]
        if node.children:
            entry['children'] = [place(child, origin) for child in node.children]
        return index

    def dress(node):
        if node.mesh:
            nodes[places[node.name]]['mesh'] = file.mesh(node.name, node.mesh, node.bones)
            if node.bones:
                back = [
                    (1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -x, -y, -z, 1)
                    for x, y, z in (origins[bone] for bone in node.bones)
                ]
                file.json['skins'].append(
                    {
                        'joints': [places[bone] for bone in node.bones],
                        'inverseBindMatrices': file.accessor(back, 'MAT4', FLOAT),
                    }
                )
                nodes[places[node.name]]['skin'] = len(file.json['skins']) - 1
        for child in node.children:
            dress(child)

    file.json['scenes'][0]['nodes'] = [place(root, (0, 0, 0)) for root in roots]
    for root in roots:
        dress(root)
    for clip in clips:
        file.animation(clip, places)
    return file.pack()
