"""The music of the maps: a minute that goes round without a seam."""
import array
import ctypes
import math
import tempfile
from pathlib import Path

RATE = 22050
BEAT = 0.9375  # seconds: 64 beats are a minute
BEATS = 64

# Four bars of four beats each, played four times; the melody differs. Pitches in half steps from the A below middle C.
CHORDS = ((0, 7, 12, 15), (-4, 3, 8, 12), (-9, 3, 7, 10), (-2, 5, 10, 14))
MELODIES = (
    ((0, 24), (2, 27), (3, 26), (4, 24), (6, 20), (8, 22), (10, 19), (12, 17), (14, 22)),
    ((0, 24), (1, 26), (2, 27), (4, 31), (6, 27), (8, 26), (9, 22), (10, 19), (12, 26), (14, 22)),
    ((0, 31), (2, 29), (3, 27), (4, 27), (6, 24), (8, 26), (10, 27), (12, 29), (13, 26), (14, 22)),
    ((0, 27), (2, 24), (4, 24), (5, 20), (6, 15), (8, 19), (10, 22), (12, 22), (13, 19), (14, 17)),
)


def note(half_steps, beats, overtones, attack, fading):
    """A string: its overtones fade sooner than itself."""
    pitch, count = 220 * 2 ** (half_steps / 12), int(beats * BEAT * RATE)
    values = [0.0] * count
    for n, share in enumerate(overtones, 1):
        turn, fade = 2 * math.pi * pitch * n / RATE, fading * (1 + 0.5 * n) / RATE
        for i in range(count):
            values[i] += share * math.sin(turn * i) * math.exp(-fade * i)
    for i in range(count):
        values[i] *= min(1, i / (attack * RATE)) * min(1, (count - i) / (0.2 * RATE))
    return values


def samples():
    whole = [0.0] * int(BEATS * BEAT * RATE)
    known = {}

    def play(beat, loud, *what):
        if what not in known:
            known[what] = note(*what)
        at = int(beat * BEAT * RATE)
        for i, value in enumerate(known[what], at):
            whole[i % len(whole)] += loud * value  # what still sounds at the end is heard at the beginning

    for verse, melody in enumerate(MELODIES):
        for bar, chord in enumerate(CHORDS):
            first = 16 * verse + 4 * bar
            play(first, 0.16, chord[0] - 12, 5, (1, 0.5, 0.2), 0.15, 0.35)
            for tone in chord[1:]:
                play(first, 0.05, tone, 5, (1, 0.3), 0.9, 0.15)
            for i, tone in enumerate((0, 1, 2, 3, 2, 1, 2, 1)):
                play(first + i / 2, 0.08, chord[tone], 2, (1, 0.4, 0.2), 0.01, 1.8)
        for beat, tone in melody:
            play(16 * verse + beat, 0.14, tone, 3, (1, 0.35, 0.12, 0.05), 0.015, 1.1)
    most = max(map(abs, whole))
    return array.array('f', (0.7 * value / most for value in whole))


class Form(ctypes.Structure):
    _fields_ = [('frames', ctypes.c_int64)] + [
        (name, ctypes.c_int) for name in ('rate', 'channels', 'format', 'sections', 'seekable')
    ]


def packed(values):
    """Ogg Vorbis, by the library that the client reads it with."""
    library = ctypes.CDLL('libsndfile.so.1')
    library.sf_open.restype = ctypes.c_void_p
    library.sf_write_float.argtypes = [ctypes.c_void_p, ctypes.c_void_p, ctypes.c_int64]
    library.sf_close.argtypes = [ctypes.c_void_p]
    with tempfile.TemporaryDirectory() as folder:
        path = Path(folder) / 'music.ogg'
        form = Form(rate=RATE, channels=1, format=0x200060)
        file = library.sf_open(str(path).encode(), 0x20, ctypes.byref(form))
        # In pieces: the library keeps a whole one on its stack.
        for at in range(0, len(values), 4096):
            piece = values[at : at + 4096]
            library.sf_write_float(file, piece.buffer_info()[0], len(piece))
        library.sf_close(file)
        return numbered(path.read_bytes())


def numbered(ogg):
    """The same sound gives the same bytes: its stream has the number 1, not one by chance."""
    table = []
    for byte in range(256):
        value = byte << 24
        for _ in range(8):
            value = (value << 1 ^ (0x04C11DB7 if value & 0x80000000 else 0)) & 0xFFFFFFFF
        table.append(value)
    data, at = bytearray(ogg), 0
    while at < len(data):
        count = data[at + 26]
        end = at + 27 + count + sum(data[at + 27 : at + 27 + count])
        data[at + 14 : at + 18] = (1).to_bytes(4, 'little')
        data[at + 22 : at + 26] = bytes(4)
        checksum = 0
        for byte in data[at:end]:
            checksum = (checksum << 8 & 0xFFFFFFFF) ^ table[checksum >> 24 ^ byte]
        data[at + 22 : at + 26] = checksum.to_bytes(4, 'little')
        at = end
    return bytes(data)


def files():
    yield 'Audio/Theme.ogg', packed(samples())
