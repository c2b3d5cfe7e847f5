"""Effects of the puzzle."""
from sound.drums import kick, snare
from sound.effect import Layers, effect, effects
from sound.harmony import OCTAVE
from sound.noises import applause, clink, glitter, pop, shimmer, whoosh
from sound.phrases import G_MAJOR, harp_run, notes, run, transpose

TRACE_NOTES = "G4 A4 B4 D5 E5 G5 A5 B5 D6 E6 G6 A6".split()
SCALE = {"DO": "C5", "RE": "D5", "MI": "E5", "FA": "F5", "SO": "G5", "LA": "A5", "SI": "B5", "DO_H": "C6"}


@effects({f"PAZ_TRACE_{i}": name for i, name in enumerate(TRACE_NOTES, start=1)}, seconds=0.5, loudness=-15, hall=0.1)
def trace_piece(sound: Layers, name: str):
    """Each piece of a chain sounds higher than the one before."""
    number = TRACE_NOTES.index(name)
    note = notes(name, 0.2, 0.8)
    bell = notes(name, 0.1, 0.5)
    sound.play("marimba", note, level=1)
    sound.play("glass-bell", transpose(bell, OCTAVE) if number < 7 else bell, level=0.35)
    sound.play("synth-pluck", transpose(bell, -OCTAVE) if number > 4 else bell, level=0.3)


@effect("BLOCK_ERASE", seconds=0.75, loudness=-12.5, hall=0.12, words=(0.03, 2))
def erase_pieces(sound: Layers):
    sound.add(pop(380, 1350, 0.14, slide=0.03), level=0.8)
    sound.add(whoosh(0.2, 3000, 9000, peak=0.2), level=0.3, at=0.015)
    sound.play("marimba", notes("D5", 0.3, 0.85) + notes("G5", 0.3, 0.65), level=1.4)
    sound.play("marimba", notes("D6", 0.2, 0.8), level=0.4)
    sound.play("glass-bell", notes("D5", 0.1, 0.7), level=0.45)
    sound.add(glitter(6, 0.16, lowest=86), level=0.5, at=0.03)


@effect("COMBO", seconds=0.7, loudness=-13.5, hall=0.12, words=(0.03, 2))
def erase_in_combo(sound: Layers):
    """Replaces BLOCK_ERASE. It steps up, but isn't louder, because it is heard again and again."""
    sound.add(kick(0.5), level=0.25)
    sound.add(pop(420, 1500, 0.13, slide=0.03), level=0.8)
    sound.add(whoosh(0.2, 3000, 9000, peak=0.2), level=0.25, at=0.015)
    sound.play("marimba", notes("D5", 0.1, 0.8) + notes("G5", 0.3, 0.85, at=0.06), level=1.4)
    sound.play("marimba", notes("D6", 0.1, 0.8) + notes("G6", 0.25, 0.8, at=0.06), level=0.4)
    sound.play("glass-bell", notes("G5", 0.1, 0.7), level=0.4, at=0.06)
    sound.add(glitter(4, 0.12), level=0.5, at=0.06)


@effect("BLOCK_BURST", seconds=0.9, loudness=-12, hall=0.12)
def burst_many_pieces(sound: Layers):
    """Three pops from the center, the left and the right."""
    sound.add(kick(0.8), level=0.6)
    sound.add(pop(300, 1100, 0.15, slide=0.03), level=0.7)
    sound.add(pop(420, 1500, 0.13, slide=0.03), level=0.5, at=0.05, position=-0.4)
    sound.add(pop(520, 1800, 0.12, slide=0.03), level=0.45, at=0.1, position=0.4)
    sound.add(whoosh(0.3, 1500, 8000, peak=0.2), level=0.45, at=0.01)
    sound.add(glitter(8, 0.25, lowest=86), level=0.5, at=0.04)


@effect("BURST", seconds=1.1, loudness=-12, hall=0.12)
def burst_area(sound: Layers):
    """Has no pitch, because DO, RE or MI is played at the same time."""
    sound.add(kick(1), level=1)
    sound.add(snare(0.6), level=0.35)
    sound.add(pop(180, 620, 0.2, slide=0.05), level=0.5)
    sound.add(whoosh(0.5, 300, 6000, peak=0.12), level=0.8)
    sound.add(glitter(9, 0.4), level=0.4, at=0.05)


@effects(SCALE, seconds=0.9, loudness=-13, hall=0.14)
def use_note_piece(sound: Layers, name: str):
    sound.add(pop(300, 800, 0.1), level=0.3)
    sound.play("marimba", notes(name, 0.25, 0.9), level=1)
    sound.play("vibraphone", notes(name, 0.6, 0.8), level=0.55)
    sound.play("glass-bell", transpose(notes(name, 0.1, 0.5), OCTAVE), level=0.4)


@effect("ITEM_GET", seconds=0.7, loudness=-15, hall=0.1)
def collect_coin(sound: Layers):
    sound.add(pop(700, 1500, 0.06), level=0.3)
    sound.add(clink(1568, 0.3, seed=3), level=0.45, position=-0.15)
    sound.add(clink(2093, 0.5, seed=5), level=0.6, at=0.055, position=0.15)
    sound.play("celesta", notes("G5", 0.1, 0.7) + notes("C6", 0.3, 0.8, at=0.055), level=0.5)


@effect("PAUSE", seconds=0.7, loudness=-15, hall=0.08)
def pause(sound: Layers):
    sound.play("vibraphone", notes("D5", 0.12, 0.7) + notes("G4", 0.45, 0.7, at=0.11), level=0.9)
    sound.play("ukulele", notes("G3", 0.4, 0.6), level=0.3)


@effect("SKILL_PLAY", seconds=1.5, loudness=-12, fade=0.18, words=(0.04, 1.13))
def skill(sound: Layers):
    """The idol rushes in, calls, and rushes off."""
    sound.add(whoosh(0.3, 2500, 9000, peak=0.8), level=0.5)
    sound.play("music-box", notes("D6", 0.04, 0.8) + notes("G6", 0.04, 0.9, at=0.03), level=0.6)

    # While she calls
    sound.add(kick(0.9), level=1, at=0.24)
    sound.play("timpani", notes("G2", 0.5, 0.9, at=0.24), level=0.8)
    sound.play("strings", notes("G2 D3 G3", 0.8, 0.8, at=0.2), level=1.5)
    sound.add(shimmer(0.95), level=0.2, at=0.2)

    sound.add(whoosh(0.24, 800, 7000, peak=0.85), level=0.6, at=1.08)
    sound.play("music-box", run("D5 G5 B5 D6 G6", 0.032, 0.1, 0.9, at=1.1), level=1.6)
    sound.play("brass", notes("D4 G4 B4 D5", 0.1, 0.9, at=1.23), level=1.2)
    sound.add(glitter(3, 0.05), level=0.7, at=1.23)


@effect("MAKING_PLAY", seconds=1.7, loudness=-12, hall=0.2, fade=0.35, words=(0.04, 1.02))
def stage_drama(sound: Layers):
    """The curtain rises over deep strings. After the announcement, a harp leads to a warm chord."""
    sound.add(whoosh(0.5, 250, 700, peak=0.6), level=0.6)
    sound.play("harp", harp_run("G3 D4", 0.03, loudness=0.8), level=0.5)
    sound.play("timpani", notes("G2", 0.4, 0.8), level=0.5)
    sound.play("strings", notes("G2 D3 G3", 1.1, 0.8), level=0.6)
    sound.add(shimmer(1.1), level=0.2, at=0.05)

    answer = 1.1
    sound.play("harp", harp_run("D4 G4 B4 D5 G5 B5 D6", 0.035, loudness=0.75, at=answer - 0.21), level=0.9)
    sound.play("strings", notes("G3 D4 G4 B4 E5", 0.6, 0.85, at=answer), level=0.8)
    sound.play("tubular-bells", notes("G5", 0.6, 0.7, at=answer), level=0.6)
    sound.add(kick(0.7), level=0.5, at=answer)
    sound.add(glitter(8, 0.3), level=0.4, at=1.13)


@effect("FEVER_START", seconds=2.15, loudness=-11, hall=0.2, words=(0.04, 1.12))
def fever(sound: Layers):
    """A stroke, a drum roll while two idols call, and a chord of the whole band."""
    sound.add(kick(1), level=0.9)
    sound.play("brass", notes("G3 D4 G4 B4 D5", 0.05, 0.95), level=0.5)
    sound.play("strings", notes("G1 G2 D3", 1.15, 0.9), level=0.8)
    sound.play("timpani", run("G2 " * 17, 0.066, 0.06, 0.35, at=0.1, crescendo=0.035), level=0.9)
    sound.add(shimmer(1.13), level=0.3, at=0.1)
    sound.play("music-box", run("G5 B5 D6 G6 B6 D7", 0.036, 0.12, 0.6, crescendo=0.06), level=0.8, at=1.03)

    top = 1.25
    sound.play("brass", notes(G_MAJOR, 0.9, 0.95, at=top), level=0.9)
    sound.play("strings", notes(G_MAJOR, 0.9, 0.95, at=top), level=0.6)
    sound.play("standard-kit", notes("crash", 1, 0.9, at=top) + notes("kick", 0.2, 1, at=top), level=0.8)
    sound.add(kick(1), level=0.8, at=top)
    sound.add(glitter(12, 0.5), level=0.5, at=top)


@effect("FEVER_COMBO", seconds=1.7, loudness=-11.5, hall=0.15)
def unit_combo(sound: Layers):
    """Three chords upward."""
    second, third = 0.18, 0.36
    chords = notes("G4 B4 D5 G5", 0.12, 0.85)
    chords += notes("A4 D5 F#5 A5", 0.12, 0.9, at=second)
    chords += notes("B4 D5 G5 B5", 0.7, 0.95, at=third)
    sound.play("brass", chords, level=1)

    tune = notes("D6", 0.1, 0.8) + notes("F#6", 0.1, 0.85, at=second) + notes("G6", 0.6, 0.95, at=third)
    sound.play("music-box", tune, level=0.8)

    beat = notes("kick", 0.1, 0.9) + notes("snare", 0.1, 0.7, at=second)
    beat += notes("crash", 0.8, 0.8, at=third) + notes("kick", 0.1, 1, at=third)
    sound.play("standard-kit", beat, level=0.6)
    sound.add(glitter(12, 0.5), level=0.5, at=0.38)


@effect("PAZ_TO_RYH", seconds=2.5, loudness=-11, hall=0.18, words=(0.04, 1.18))
def encore(sound: Layers):
    """Deep drums while the leader calls for the encore, then the audience answers."""
    answer = 1.2
    sound.play("standard-kit", notes("clap", 0.05, 0.9), level=0.5)
    sound.play("strings", notes("G2 D3", 1.15, 0.8), level=0.6)
    sound.add(shimmer(1.1), level=0.3, at=0.1)

    beat = notes("kick", 0.1, 1) + notes("deeptom", 0.1, 0.8, at=0.25)
    beat += run("deeptom deeptom floortom floortom floortom", 0.125, 0.1, 0.75, at=0.5, crescendo=0.05)
    beat += notes("crash", 1, 0.9, at=answer) + notes("kick", 0.2, 1, at=answer)
    sound.play("room-kit", beat, level=0.9)

    sound.add(applause(1.4, people=70), level=0.85, at=answer - 0.15)
    sound.play("brass", notes("G3 D4 G4 B4 D5", 0.7, 0.9, at=answer), level=0.9)
    sound.play("music-box", run("G5 B5 D6 G6", 0.06, 0.3, 0.8, at=answer), level=0.7)
    sound.add(glitter(10, 0.5), level=0.4, at=answer)
