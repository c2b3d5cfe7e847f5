"""Effects of lessons, evolution and gacha."""
from sound.drums import kick
from sound.effect import Layers, effect
from sound.harmony import OCTAVE
from sound.noises import applause, clink, creak, glitter, pop, whoosh
from sound.phrases import G_MAJOR, harp_run, notes, run, transpose


@effect("LSN_SUCCESS_0", seconds=1.1, loudness=-12.5, hall=0.15)
def good_lesson(sound: Layers):
    climb(sound, "D5 G5 B5")


@effect("LSN_SUCCESS_1", seconds=1.7, loudness=-11.8, hall=0.15)
def great_lesson(sound: Layers):
    climb(sound, "D5 G5 B5 D6")
    sound.play("strings", notes("G3 G4 B4 D5", 0.8, 0.8, at=0.3), level=0.6)
    sound.add(glitter(10, 0.4), level=0.4, at=0.3)


@effect("LSN_SUCCESS_2", seconds=2.4, loudness=-11.1, hall=0.15)
def perfect_lesson(sound: Layers):
    """The run ends in a chord of the whole band, and the audience claps."""
    top = 0.4
    climb(sound, "D5 G5 B5 D6 G6")
    sound.play("strings", notes("G3 G4 B4 D5", 0.8, 0.8, at=top), level=0.6)
    sound.play("brass", notes("D4 G4 B4 D5 G5", 0.9, 0.9, at=top), level=0.9)
    sound.play("standard-kit", notes("crash", 1, 0.8, at=top) + notes("kick", 0.2, 1, at=top), level=0.6)
    sound.add(glitter(14, 0.4), level=0.4, at=top)
    sound.add(applause(1.1, people=30), level=0.5, at=top)


def climb(sound: Layers, names: str):
    sound.play("music-box", run(names, 0.1, 0.12, 0.7, last=0.6, crescendo=0.05), level=0.9)
    sound.play("marimba", transpose(run(names, 0.1, 0.2, 0.8), -OCTAVE), level=0.7)


@effect("EVL_SUCCESS", seconds=3, loudness=-11, hall=0.22)
def evolution(sound: Layers):
    """Wind and a harp rise to a bright chord."""
    top = 0.72
    sound.add(whoosh(0.75, 250, 7000, peak=0.95), level=0.7)
    sound.play("harp", harp_run("G3 B3 D4 G4 B4 D5 G5 B5 D6 G6", 0.07), level=0.7)

    sound.play("choir", notes(G_MAJOR, 1.4, 0.85, at=top), level=1)
    sound.play("brass", notes(G_MAJOR, 1, 0.85, at=top), level=0.8)
    sound.play("standard-kit", notes("crash", 1, 0.8, at=top) + notes("kick", 0.2, 1, at=top), level=0.6)
    sound.add(kick(0.9), level=0.6, at=top)
    sound.play("tubular-bells", notes("G5", 1, 0.7, at=top) + notes("D6", 1, 0.6, at=1.08), level=0.7)
    sound.add(glitter(16, 0.9), level=0.5, at=0.75)


@effect("GACHA_ROT", seconds=3.2, loudness=-14, hall=0.15)
def closets_turn(sound: Layers):
    """A music box becomes faster and louder for three seconds, while the closets rush by."""
    melody = "G4 D5 B4 G5 D5 B5 G5 D6".split()
    music_box, pizzicato = [], []
    time, count = 0, 0
    while time < 2.8:
        name, loudness = melody[count % len(melody)], 0.45 + 0.16 * time
        octave = OCTAVE if time > 1.9 else 0
        music_box += transpose(notes(name, 0.15, loudness, at=time), octave)
        if count % 2 == 0:
            pizzicato += transpose(notes(name, 0.1, loudness, at=time), octave - OCTAVE)
        time += 0.19 - 0.035 * time
        count += 1

    sound.play("music-box", music_box, level=0.9)
    sound.play("pizzicato", pizzicato, level=0.5)
    for closet in range(6):
        wind = whoosh(0.5, 500, 2200 + 600 * closet, peak=0.5, seed=closet + 2)
        sound.add(wind, level=0.2 + 0.07 * closet, at=0.45 * closet, position=-0.5 + 0.2 * closet)


@effect("GACHA_OPEN", seconds=2.9, loudness=-11, hall=0.25)
def closet_opens(sound: Layers):
    """The lock clicks, the door creaks, and light shines out of the closet."""
    sound.add(kick(0.8), level=0.5)
    sound.add(clink(310, 0.3), level=0.5)
    sound.add(kick(1), level=0.7, at=0.11)
    sound.add(clink(233, 0.4, seed=2), level=0.6, at=0.11)
    sound.add(creak(0.5), level=0.22, at=0.2)
    sound.add(whoosh(0.8, 250, 7000, peak=0.75), level=0.8, at=0.25)

    light = 0.8
    sound.play("choir", notes("G4 B4 D5 G5 B5", 1.3, 0.8, at=light), level=1)
    sound.play("tubular-bells", notes("G5", 1, 0.8, at=light) + notes("G6", 1, 0.7, at=light), level=0.7)
    sound.add(glitter(18, 0.9), level=0.7, at=light)


@effect("GACHA_RARE_0", seconds=0.9, loudness=-14, hall=0.12)
def common_card(sound: Layers):
    """Classes N and R."""
    sound.add(pop(400, 1000, 0.12), level=0.5)
    sound.play("celesta", notes("G5", 0.2, 0.7) + notes("D6", 0.5, 0.8, at=0.08), level=0.9, at=0.03)
    sound.add(glitter(4, 0.15), level=0.25, at=0.1)


@effect("GACHA_RARE_1", seconds=1.7, loudness=-12.5, hall=0.18)
def rare_card(sound: Layers):
    """Class SR."""
    top = 0.28
    sound.play("music-box", run("D5 G5 B5 D6 G6", 0.07, 0.15, 0.8, last=0.7), level=0.9)
    sound.play("harp", harp_run("D4 G4 B4 D5 G5", 0.07), level=0.7)
    sound.play("strings", notes("D4 G4 B4 D5", 0.7, 0.8, at=top), level=0.6)
    sound.add(kick(0.7), level=0.4, at=top)
    sound.add(glitter(10, 0.5), level=0.5, at=top)


@effect("GACHA_RARE_2", seconds=2.9, loudness=-11, hall=0.22)
def precious_card(sound: Layers):
    """Class PR and higher: a trumpet leads to a chord of brass and choir."""
    top = 0.36
    sound.add(whoosh(0.36, 600, 8000, peak=0.95), level=0.5)
    sound.play("trumpet", run("D5 G5 B5 D6", 0.12, 0.1, 0.8, last=1.2, crescendo=0.05), level=0.9)
    sound.play("brass", notes(G_MAJOR, 1.2, 0.9, at=top), level=1)
    sound.play("choir", notes("G4 B4 D5 G5", 1.5, 0.8, at=top), level=0.8)
    sound.play("standard-kit", notes("crash", 1, 0.9, at=top) + notes("kick", 0.2, 1, at=top), level=0.7)
    sound.add(kick(1), level=0.7, at=top)
    sound.add(glitter(20, 1), level=0.65, at=0.4)
