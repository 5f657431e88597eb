"""The colours, frames and signs of the interface, and the atlases that hold them."""
from icons import FACES, LINES, POINTER, THINGS
from pictures import Picture, Sheet, box, disc

SCALE = 2  # pixels for one unit: sharp on large screens, too

COLOURS = {
    # grounds and their edges
    'panel': '0E1626',
    'field': '0A101D',
    'row': '1B2742',
    'chosen': '2A3B66',
    'edge': '4A5C86',
    'innerEdge': '2B3858',
    'slotEdge': '34436A',
    'shade': '06091199',
    'plate': '060911CC',
    # words
    'text': 'F1F4FB',
    'soft': 'AEBAD6',
    'faint': '8592B2',
    'better': '7BDC8C',
    'worse': 'FF8F85',
    'rim': '0A101D',
    # what can be tapped
    'accent': 'F2C14E',
    'accentEdge': 'FFE3A0',
    'critical': 'FFD34D',
    'onAccent': '2A1C05',
    'button': '2C569C',
    'buttonEdge': '6E95DC',
    'onButton': 'FFFFFF',
    'skillEdge': '6F84B5',
    # who speaks in the chat
    'chatWorld': '7BC4FF',
    'chatPrivate': 'FF9EC4',
    'chatGuild': 'FFC27A',
    # bars and marks
    'life': '2E9E4B',
    'enemy': 'C93A36',
    'experience': '5FA8F5',
    'mark': 'D42F33',
    # items
    'quality0': 'FFFFFF',
    'quality1': '34CEEF',
    'quality2': 'B57FFF',
    'quality3': 'E8C01F',
    'quality4': 'FF0000',
}
WHITE = 'FFFFFF'  # takes any colour in a template


def frame(radius, ground, edge=None, width=0.0, more=()):
    """A ground with round corners that can be stretched; `more` is drawn on it, reckoned from its upper left corner."""
    border = radius + 2
    side = 2 * border + 4
    picture = Picture(side, side, SCALE)
    if edge:
        picture.draw(COLOURS.get(edge, edge), box(0, 0, side, side, radius))
    if ground:
        inner = side - 2 * width
        picture.draw(COLOURS.get(ground, ground), box(width, width, inner, inner, radius - width))
    for colour, path in more:
        picture.draw(COLOURS[colour], path)
    return picture, [border] * 4


def outline(radius, width):
    """A white edge with nothing in it."""
    border = radius + 2
    side, half = 2 * border + 4, width / 2
    picture = Picture(side, side, SCALE)
    picture.draw(WHITE, box(half, half, side - width, side - width, radius - half), width)
    return picture, [border] * 4


def row_on():
    """The accent shows at the left of the ground."""
    picture, borders = frame(7, 'accent')
    side = picture.width / SCALE
    picture.draw(COLOURS['chosen'], box(4, 0, side - 4, side, 7))
    return picture, borders


def tab_on(at_side=False):
    """On the ground of a row, a line below or at the left that begins some way from the corners."""
    picture = Picture(32, 32, SCALE)
    picture.draw(COLOURS['row'], box(0, 0, 32, 32, 8))
    picture.draw(COLOURS['accent'], box(0, 8, 4, 16, 0) if at_side else box(10, 29, 12, 3, 0))
    return picture, [12, 12, 12, 12]


def ring(size, width):
    picture = Picture(size, size, SCALE)
    picture.draw(WHITE, disc(size / 2, size / 2, (size - width) / 2), width)
    return picture, None


def round_mark(size, ground, edge, width, stretched=False):
    picture = Picture(size, size, SCALE)
    picture.draw(COLOURS.get(edge, edge), disc(size / 2, size / 2, size / 2))
    picture.draw(COLOURS.get(ground, ground), disc(size / 2, size / 2, size / 2 - width))
    return picture, [size / 2 - 1, size / 2 - 1, size / 2 - 1, size / 2 - 1] if stretched else None


def switch(ground, edge, knob, at):
    picture = Picture(64, 34, SCALE)
    picture.draw(COLOURS[edge], box(0, 0, 64, 34, 17))
    picture.draw(COLOURS[ground], box(1.5, 1.5, 61, 31, 15.5))
    picture.draw(COLOURS[knob], disc(at, 17, 12.5))
    return picture, None


def stick():
    """The ring in which the thumb steers."""
    picture = Picture(140, 140, SCALE)
    picture.draw(f'{COLOURS["panel"]}73', disc(70, 70, 69))
    picture.draw(f'{COLOURS["text"]}8C', disc(70, 70, 68.75), 2.5)
    for turn in (0, 90, 180, 270):
        picture.draw(f'{COLOURS["text"]}CC', 'M70 9l6 9h-12z', 0, turn, (70, 70))
    return picture, None


def battery():
    picture = Picture(26, 12, SCALE)
    picture.draw(WHITE, box(0.75, 0.75, 22.5, 10.5, 2.5), 1.5)
    picture.draw(WHITE, box(24.5, 4, 1.5, 4, 0.5))
    return picture, None


def plain(width, height, path):
    picture = Picture(width, height, SCALE)
    picture.draw(WHITE, path)
    return picture, None


def sign(path, size=26, grid=24):
    picture = Picture(grid, grid, SCALE * size / grid)
    picture.draw(WHITE, path, 2)
    return picture, None


def thing(shapes, size=42, grid=32):
    picture = Picture(grid, grid, SCALE * size / grid)
    for colour, path, *more in shapes:
        width, turn = (*more, 0, 0)[:2]
        picture.draw(colour, path, width, turn, (grid / 2, grid / 2))
    return picture, None


def common():
    yield 'panel', frame(10, 'panel', 'edge', 1.5)
    yield 'panelOn', frame(10, 'panel', 'accent', 1.5)
    yield 'field', frame(8, 'field', 'innerEdge', 1.5)
    yield 'input', frame(8, 'field', 'edge', 1.5)
    yield 'row', frame(7, 'row')
    yield 'rowOn', row_on()
    yield 'button', frame(8, 'button', 'buttonEdge', 1.5)
    yield 'buttonMain', frame(8, 'accent', 'accentEdge', 1.5)
    yield 'tabOn', tab_on()
    yield 'tabSideOn', tab_on(at_side=True)
    yield 'slotEdge', outline(7, 2)
    yield 'slotRing', outline(10, 2.5)
    yield 'plate', frame(5, WHITE)
    yield 'bar', frame(5, 'field', 'innerEdge', 1.5)
    yield 'barThin', frame(3, 'field', 'innerEdge', 1)
    yield 'mark', round_mark(14, 'mark', WHITE, 2)
    yield 'markWide', round_mark(24, 'mark', WHITE, 2, stretched=True)
    yield 'switchOff', switch('field', 'edge', 'soft', 17)
    yield 'switchOn', switch('accent', 'accentEdge', 'onAccent', 47)
    yield 'track', round_mark(8, 'field', 'edge', 1.5, stretched=True)
    yield 'trackOn', round_mark(8, 'accent', 'accent', 1, stretched=True)
    yield 'knob', round_mark(28, 'text', 'panel', 2)
    yield 'disc', round_mark(68, WHITE, WHITE, 1)
    yield 'ring', ring(68, 2.5)
    yield 'ringLarge', ring(104, 3)
    yield 'gauge', ring(70, 3.5)
    yield 'battery', battery()
    yield 'white', plain(12, 12, 'M0 0h12v12h-12z')
    yield 'line', plain(12, 4, 'M0 1h12v1h-12z')
    yield 'stick', stick()
    for name, path in LINES.items():
        yield name, sign(path)
    for name in ('lock', 'up'):
        yield f'{name}Small', sign(LINES[name], 16)


def items():
    yield 'Default', thing(THINGS['gem'])
    for name, shapes in THINGS.items():
        yield name, thing(shapes)


def atlas(name, sprites, width):
    """The picture, where everything lies on it, and the template by which the game finds a sprite by its name."""
    sheet, rects = Sheet(width), {}
    sprites = sorted(sprites, key=lambda sprite: -sprite[1][0].height)
    places = [(key, *sheet.put(picture), picture, borders) for key, (picture, borders) in sprites]
    for key, x, y, picture, borders in places:
        rects[key] = {'rect': [x, sheet.height() - y - picture.height, picture.width, picture.height]}
        if key in ('white', 'line'):  # stretched most: without their ends, which fade
            rects[key]['rect'][0] += 8
            rects[key]['rect'][2] -= 16
        if key == 'white':
            rects[key]['rect'][1] += 8
            rects[key]['rect'][3] -= 16
        if borders:
            rects[key]['borders'] = [round(SCALE * border) for border in borders]
    yield f'UI/Atlas/{name}.png', sheet.png()
    yield f'UI/Atlas/{name}.atlas', {'texture': f'{name}.png', 'scale': SCALE, 'sprites': rects}
    names = [f'UI/Atlas/{name}:{key}' for key in rects]
    yield f'UI/Atlas/{name}.json', {'name': name, 'components': [{'type': 'AtlasSprites', 'Sprites': names}]}


def files():
    yield 'UI/Colors.txt', ''.join(f'{name} = {digits}\n' for name, digits in COLOURS.items()).encode()
    yield from atlas('Common', common(), 512)
    yield from atlas('ItemIco', items(), 512)
    yield from atlas('Emoji', ((name, thing(shapes)) for name, shapes in FACES.items()), 512)
    yield from atlas('drop', [('2', thing(POINTER, 12))], 32)
