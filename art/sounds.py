"""Short sounds, each a few tones and breaths with their own pitch, length and roughness."""
import io
import math
import random
import wave

RATE = 22050


def tone(length, pitch, fall=0.0, noise=0.0, loud=0.5, at=0.0, attack=0.01, overtones=(1, 0.4, 0.2)):
    """`pitch` in Hz, which falls by that part until the end; `noise` is the share of breath in it."""
    return length, pitch, fall, noise, loud, at, attack, overtones


def sound(*tones, seed=1):
    chance = random.Random(seed)
    values = [0.0] * int(RATE * max(at + length for length, _, _, _, _, at, _, _ in tones))
    for length, pitch, fall, noise, loud, at, attack, overtones in tones:
        phase, breath, count = 0.0, 0.0, int(RATE * length)
        for i in range(count):
            part = i / count
            phase += 2 * math.pi * pitch * (1 - fall * part) / RATE
            breath += 0.35 * (chance.uniform(-1, 1) - breath)
            voice = sum(share * math.sin(phase * (n + 1)) for n, share in enumerate(overtones)) / sum(overtones)
            swell = min(1, i / (attack * RATE)) * (1 - part) ** 2
            values[int(at * RATE) + i - 1] += loud * swell * ((1 - noise) * voice + noise * 2 * breath)
    file = io.BytesIO()
    with wave.open(file, 'wb') as out:
        out.setnchannels(1)
        out.setsampwidth(2)
        out.setframerate(RATE)
        out.writeframes(
            b''.join(round(32000 * max(-1, min(1, value))).to_bytes(2, 'little', signed=True) for value in values)
        )
    return file.getvalue()


def files():
    thud, slash = tone(0.16, 110, 0.5, 0.55, 0.8), tone(0.2, 900, 0.6, 0.85, 0.5)
    yield 'Sound/hit/hurt.wav', sound(thud)
    yield 'Sound/hit/behit_2.wav', sound(thud, slash)  # a blade
    yield 'Sound/hit/behit.wav', sound(thud, tone(0.35, 620, -0.8, 0.3, 0.35))  # magic
    growl = tone(0.7, 95, 0.45, 0.35, 0.7, overtones=(1, 0.8, 0.6, 0.4, 0.2))
    yield 'Sound/hit/die01.wav', sound(growl, tone(0.2, 80, 0.4, 0.6, 0.7, at=0.6))
    yield 'Sound/hit/die02.wav', sound(tone(0.9, 70, 0.5, 0.3, 0.7, overtones=(1, 0.9, 0.5)))
    yield 'Sound/hit/hit_youth1.wav', sound(tone(0.4, 190, 0.4, 0.2, 0.6, overtones=(1, 0.7, 0.5, 0.2)))
    yield 'Sound/hit/hit_girl.wav', sound(tone(0.4, 330, 0.35, 0.2, 0.55, overtones=(1, 0.5, 0.3)))
    steps = tone(0.09, 90, 0.5, 0.7, 0.5), tone(0.09, 80, 0.5, 0.7, 0.4, at=0.33)
    yield 'Sound/step.wav', sound(*steps, tone(0.3, 60, loud=0, at=0.36))  # ends with a rest: it goes round
    yield 'Sound/neigh.wav', sound(tone(0.8, 720, 0.45, 0.15, 0.45, attack=0.08), tone(0.3, 340, 0.4, 0.3, 0.3, at=0.6))
    hop, landing = tone(0.12, 140, -0.6, 0.5, 0.5), tone(0.14, 100, 0.5, 0.6, 0.6, at=0.14)
    yield 'Sound/mount.wav', sound(hop, landing)
    yield 'Sound/dismount.wav', sound(tone(0.12, 210, 0.5, 0.5, 0.45), landing)
    cracks = (tone(0.1, pitch, 0.5, 0.6, 0.6, at=0.05 * i) for i, pitch in enumerate((310, 240, 380, 190, 280)))
    yield 'Sound/common/broked/xiangzi01.wav', sound(tone(0.3, 90, 0.5, 0.5, 0.8), *cracks)  # a crate
    chord = (523, 659, 784, 1047)
    yield 'Sound/level.wav', sound(*(tone(0.7, pitch, 0, 0, 0.3, at=0.09 * i) for i, pitch in enumerate(chord)))
    shimmer = (tone(0.6, pitch, -0.3, 0.1, 0.25, at=0.06 * i) for i, pitch in enumerate((587, 740, 880, 1175, 1480)))
    yield 'Sound/morph.wav', sound(*shimmer)
    clinks = (tone(0.12, pitch, 0, 0.1, 0.35, at=0.07 * i) for i, pitch in enumerate((2100, 2700, 2400)))
    yield 'Sound/coins.wav', sound(*clinks)
    yield 'Sound/equip.wav', sound(tone(0.12, 240, 0.3, 0.6, 0.5), tone(0.25, 1500, 0.1, 0.1, 0.2, at=0.08))
