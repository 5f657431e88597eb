"""Flat pictures with smooth edges: paths as in SVG, what they cover, and the PNG file of it."""
import math
import re
import struct
import zlib

SAMPLES = 8  # rows of them in a pixel; across it the cover is exact


def box(x, y, width, height, radius):
    """A path with round corners."""
    r = min(radius, width / 2, height / 2)
    across, down = width - 2 * r, height - 2 * r
    return (
        f'M{x + r} {y}h{across}a{r} {r} 0 01{r} {r}v{down}a{r} {r} 0 01{-r} {r}'
        f'h{-across}a{r} {r} 0 01{-r} {-r}v{-down}a{r} {r} 0 01{r} {-r}z'
    )


def disc(x, y, radius):
    return box(x - radius, y - radius, 2 * radius, 2 * radius, radius)


def _arc(start, radii, turn, large, sweep, end):
    """Points of an arc of an ellipse, without the first."""
    (x0, y0), (x1, y1), (rx, ry) = start, end, map(abs, radii)
    if not rx or not ry or start == end:
        return [end]
    c, s = math.cos(math.radians(turn)), math.sin(math.radians(turn))
    # Half the way between the ends, on the ellipse's own axes.
    px, py = (c * (x0 - x1) + s * (y0 - y1)) / 2, (c * (y0 - y1) - s * (x0 - x1)) / 2
    grow = math.sqrt(max(1, (px / rx) ** 2 + (py / ry) ** 2))
    rx, ry = rx * grow, ry * grow
    far = (rx * py) ** 2 + (ry * px) ** 2
    off = math.sqrt(max(0, ((rx * ry) ** 2 - far) / far)) * (1 if large != sweep else -1)
    mx, my = off * rx * py / ry, -off * ry * px / rx
    begin = math.atan2((py - my) / ry, (px - mx) / rx)
    way = math.atan2((-py - my) / ry, (-px - mx) / rx) - begin
    if sweep and way <= 0:
        way += 2 * math.pi
    if not sweep and way >= 0:
        way -= 2 * math.pi
    cx, cy = c * mx - s * my + (x0 + x1) / 2, s * mx + c * my + (y0 + y1) / 2
    count = max(2, math.ceil(abs(way) / math.radians(9)))
    angles = [begin + way * i / count for i in range(1, count)]
    return [(cx + c * rx * math.cos(a) - s * ry * math.sin(a), cy + s * rx * math.cos(a) + c * ry * math.sin(a))
            for a in angles] + [end]


def outlines(path):
    """The lines of a path: their points, and whether they are closed."""
    place, found = 0, []

    def number(flag=False):
        nonlocal place
        match = re.compile(r'[\s,]*([01])' if flag else r'[\s,]*(-?(?:\d+\.?\d*|\.\d+)(?:e-?\d+)?)').match(path, place)
        place = match.end()
        return float(match[1])

    def point(relative):
        x, y = number(), number()
        return (at[0] + x, at[1] + y) if relative else (x, y)

    at, command, handle = (0, 0), '', None
    while place < len(path):
        letter = re.compile(r'[\s,]*([A-Za-z])').match(path, place)
        if letter:
            command, place = letter[1], letter.end()
        elif command in 'Mm':
            command = 'L' if command == 'M' else 'l'
        kind, relative = command.upper(), command.islower()
        curve = None
        if kind == 'Z':
            found[-1] = (found[-1][0], True)
            at = found[-1][0][0]
            continue
        if kind == 'M':
            at = point(relative)
            found.append(([at], False))
            continue
        if found[-1][1]:
            found.append(([at], False))
        points = found[-1][0]
        if kind == 'L':
            points.append(point(relative))
        elif kind == 'H':
            points.append((number() + relative * at[0], at[1]))
        elif kind == 'V':
            points.append((at[0], number() + relative * at[1]))
        elif kind == 'A':
            radii, turn, large, sweep = (number(), number()), number(), number(True), number(True)
            points += _arc(at, radii, turn, large, sweep, point(relative))
        else:  # C and S
            first = point(relative) if kind == 'C' else handle or at
            curve = second, end = point(relative), point(relative)
            for i in range(1, 13):
                t, u = i / 12, 1 - i / 12
                shares = u**3, 3 * u * u * t, 3 * u * t * t, t**3
                points.append(tuple(sum(s * p[k] for s, p in zip(shares, (at, first, second, end))) for k in (0, 1)))
        at = points[-1]
        handle = (2 * at[0] - curve[0][0], 2 * at[1] - curve[0][1]) if curve else None
    return found


def line(path, width):
    """Areas that together are the path drawn with a round pen."""
    areas, r = [], width / 2
    for points, closed in outlines(path):
        for x, y in points:
            areas.append([(x + r * math.cos(i * math.pi / 8), y + r * math.sin(i * math.pi / 8)) for i in range(16)])
        for (x0, y0), (x1, y1) in zip(points, points[1:] + points[:closed]):
            length = math.hypot(x1 - x0, y1 - y0)
            if length:
                dx, dy = r * (y1 - y0) / length, -r * (x1 - x0) / length
                areas.append([(x0 + dx, y0 + dy), (x1 + dx, y1 + dy), (x1 - dx, y1 - dy), (x0 - dx, y0 - dy)])
    return areas


def cover(areas, width, height):
    """For each row of pixels which of them the areas cover, and how far. Areas within one another add up."""
    crossings = [[] for _ in range(height * SAMPLES)]
    for points in areas:
        for (x0, y0), (x1, y1) in zip(points, points[1:] + points[:1]):
            way = 1
            if y0 > y1:
                x0, y0, x1, y1, way = x1, y1, x0, y0, -1
            first, last = (min(max(math.ceil(y * SAMPLES - 0.5), 0), height * SAMPLES) for y in (y0, y1))
            for row in range(first, last):
                x = x0 + ((row + 0.5) / SAMPLES - y0) * (x1 - x0) / (y1 - y0)
                crossings[row].append((min(max(x, 0), width), way))
    for y in range(height):
        row = [0.0] * (width + 1)
        for hits in crossings[y * SAMPLES : (y + 1) * SAMPLES]:
            turns = 0
            for x, way in sorted(hits):
                if not turns:
                    begin = x
                turns += way
                if turns:
                    continue
                left, right = int(begin), int(x)
                if left == right:
                    row[left] += x - begin
                    continue
                row[left] += left + 1 - begin
                row[right] += x - right
                for i in range(left + 1, right):
                    row[i] += 1
        yield y, [(x, part / SAMPLES) for x, part in enumerate(row[:width]) if part]


class Picture:
    """Areas drawn over one another. `scale` pixels are one unit of their paths."""

    def __init__(self, width, height, scale=1):
        self.width, self.height, self.scale = round(width * scale), round(height * scale), scale
        self.rows = [[None] * self.width for _ in range(self.height)]

    def fill(self, colour, areas, turn=0, middle=(0, 0)):
        """`colour` is RRGGBB, or RRGGBBAA."""
        r, g, b, a = (int((colour + 'FF')[i : i + 2], 16) for i in (0, 2, 4, 6))
        c, s = math.cos(math.radians(turn)) * self.scale, math.sin(math.radians(turn)) * self.scale
        mx, my = middle
        placed = [[(c * (x - mx) - s * (y - my) + mx * self.scale, s * (x - mx) + c * (y - my) + my * self.scale)
                   for x, y in area] for area in areas]
        for y, parts in cover(placed, self.width, self.height):
            row = self.rows[y]
            for x, part in parts:
                part = min(part, 1) * a / 255
                below = row[x]
                if not below:
                    row[x] = (r, g, b, part)
                    continue
                rest = below[3] * (1 - part)
                whole = part + rest
                row[x] = (*((new * part + old * rest) / whole for new, old in zip((r, g, b), below)), whole)

    def draw(self, colour, path, width=0, turn=0, middle=(0, 0)):
        """An area or, with a width, a line."""
        areas = line(path, width) if width else [points for points, _ in outlines(path)]
        self.fill(colour, areas, turn, middle)


class Sheet:
    """Many pictures on one. Where nothing is drawn the nearest colour goes on, or it would show at soft edges."""

    MARGIN = 4

    def __init__(self, width):
        self.width, self.x, self.y, self.high, self.placed = width, self.MARGIN, self.MARGIN, 0, []

    def put(self, picture):
        """Answers with the place of its upper left corner."""
        if self.x + picture.width + self.MARGIN > self.width:
            self.x, self.y, self.high = self.MARGIN, self.y + self.high + self.MARGIN, 0
        place = self.x, self.y
        self.placed.append((place, picture))
        # Whole pixels of the smaller versions, too.
        self.x = -(-(self.x + picture.width + self.MARGIN) // 4) * 4
        self.high = max(self.high, -(-picture.height // 4) * 4)
        return place

    def height(self):
        return -(-(self.y + self.high + self.MARGIN) // 4) * 4

    def png(self):
        pixels = bytearray(4 * self.width * self.height())
        for (left, top), picture in self.placed:
            m, last = self.MARGIN // 2, (255, 255, 255, 0)
            rows = []
            for row in picture.rows:
                colours = [pixel and pixel[:3] for pixel in row]
                known = [x for x, colour in enumerate(colours) if colour]
                if known:
                    for x in range(known[0]):
                        colours[x] = colours[known[0]]
                    for x in range(known[0], len(colours)):
                        colours[x] = colours[x] or colours[x - 1]
                rows.append(colours if known else None)
            drawn = [row for row in rows if row]
            for y, row in enumerate(rows):
                rows[y] = last = row or (last if isinstance(last, list) else drawn[0])
            for y in range(-m, picture.height + m):
                inside = min(max(y, 0), picture.height - 1)
                for x in range(-m, picture.width + m):
                    column = min(max(x, 0), picture.width - 1)
                    pixel = picture.rows[y][x] if y == inside and x == column else None
                    at = 4 * ((top + y) * self.width + left + x)
                    pixels[at : at + 4] = bytes((*map(round, rows[inside][column]), round(255 * pixel[3]) if pixel else 0))
        return png(self.width, self.height(), pixels)


def png(width, height, pixels):
    def part(kind, data):
        return struct.pack('>I', len(data)) + kind + data + struct.pack('>I', zlib.crc32(kind + data))

    rows = b''.join(b'\0' + pixels[4 * width * y : 4 * width * (y + 1)] for y in range(height))
    head = struct.pack('>IIBBBBB', width, height, 8, 6, 0, 0, 0)
    return b'\x89PNG\r\n\x1a\n' + part(b'IHDR', head) + part(b'IDAT', zlib.compress(rows, 9)) + part(b'IEND', b'')
