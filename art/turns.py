"""Vectors as tuples and turns as quaternions (x, y, z, w), in the space of glTF: +y up, +z ahead, +x to the left."""
import math


def add(a, b):
    return tuple(x + y for x, y in zip(a, b))


def sub(a, b):
    return tuple(x - y for x, y in zip(a, b))


def scaled(a, by):
    return tuple(x * by for x in a)


def dot(a, b):
    return sum(x * y for x, y in zip(a, b))


def cross(a, b):
    return (a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0])


def mix(a, b, part):
    return tuple(x + (y - x) * part for x, y in zip(a, b))


def normal(a):
    length = math.sqrt(dot(a, a))
    return scaled(a, 1 / length) if length > 1e-12 else (0.0, 1.0, 0.0)


def times(a, b):
    """First b, then a."""
    ax, ay, az, aw = a
    bx, by, bz, bw = b
    return (
        aw * bx + ax * bw + ay * bz - az * by,
        aw * by - ax * bz + ay * bw + az * bx,
        aw * bz + ax * by - ay * bx + az * bw,
        aw * bw - ax * bx - ay * by - az * bz,
    )


def turn(x=0.0, y=0.0, z=0.0):
    """Degrees about x, then y, then z."""

    def about(axis, degrees):
        half = math.radians(degrees) / 2
        return tuple(math.sin(half) if i == axis else 0.0 for i in range(3)) + (math.cos(half),)

    return times(about(2, z), times(about(1, y), about(0, x)))


def turned(q, v):
    axis = q[:3]
    side = scaled(cross(axis, v), 2)
    return add(add(v, scaled(side, q[3])), cross(axis, side))


def smooth(part):
    part = min(max(part, 0.0), 1.0)
    return part * part * (3 - 2 * part)
