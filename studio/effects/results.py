"""Effects of the result screen."""
from sound.drums import clap, kick
from sound.effect import Layers, effect
from sound.harmony import OCTAVE
from sound.noises import glitter, knock, pop, whoosh
from sound.phrases import melody, notes, run, transpose

# Start and length of the notes in the fanfare, in seconds
FANFARE = [(0, 0.1), (0.12, 0.1), (0.24, 0.1), (0.36, 0.3), (0.72, 0.16), (0.9, 0.16), (1.08, 1.1)]


@effect("RES_START", seconds=1.9, loudness=-12, hall=0.18)
def results_begin(sound: Layers):
    """A soft drum roll and two chords."""
    first, second = 0.4, 0.56
    beat = run("snare " * 12, 0.045, 0.05, 0.25, crescendo=0.03)
    beat += notes("crash", 0.8, 0.6, at=second) + notes("kick", 0.1, 0.9, at=second)
    sound.play("standard-kit", beat, level=0.45)

    chords = notes("D4 F#4 A4 D5", 0.1, 0.8, at=first) + notes("G3 G4 B4 D5 G5", 0.8, 0.85, at=second)
    sound.play("strings", chords, level=0.9)
    sound.play("vibraphone", notes("A5", 0.12, 0.8, at=first) + notes("B5", 0.7, 0.85, at=second), level=0.8)
    sound.play("brass", notes("D4 G4 B4", 0.5, 0.7, at=second), level=0.6)
    sound.add(glitter(7, 0.4), level=0.3, at=0.6)


@effect("RES_SUCCESS", seconds=3, loudness=-11, hall=0.18)
def stage_cleared(sound: Layers):
    """A short fanfare in G."""
    tune = "D5 D5 D5 G5 E5 F#5 G5"
    second_voice = melody("B4 B4 B4 D5 C5 D5 D5", FANFARE, 0.8)
    third_voice = melody("G4 G4 G4 B4 G4 A4 B4", FANFARE, 0.75)
    bass = notes("G3", 0.3, 0.8) + notes("G3", 0.3, 0.8, at=0.36) + notes("C3", 0.16, 0.8, at=0.72)
    bass += notes("D3", 0.16, 0.8, at=0.9) + notes("G2 G3", 1.1, 0.8, at=1.08)

    sound.play("trumpet", melody(tune, FANFARE, 0.9), level=1)
    sound.play("brass", second_voice + third_voice, level=0.8)
    sound.play("strings", melody(tune, FANFARE, 0.7) + bass, level=0.8)
    sound.play("glockenspiel", transpose(melody(tune, FANFARE, 0.8), OCTAVE), level=0.7)

    beat = run("snare snare snare", 0.12, 0.1, 0.5, crescendo=0.1) + notes("kick", 0.1, 1, at=0.36)
    beat += run("snare snare", 0.18, 0.1, 0.8, at=0.72, crescendo=0.1)
    beat += notes("crash", 1, 0.9, at=1.08) + notes("kick", 0.1, 1, at=1.08)
    sound.play("standard-kit", beat, level=0.7)
    sound.add(glitter(15, 0.6), level=0.5, at=1.08)


@effect("RES_FAIL", seconds=2.2, loudness=-14, hall=0.18)
def stage_failed(sound: Layers):
    """Three notes downward, then a warm chord that invites to try again."""
    tune = notes("G5", 0.2, 0.7) + notes("E5", 0.2, 0.65, at=0.2) + notes("D5", 0.3, 0.65, at=0.4)
    lower_voice = notes("G4", 0.18, 0.7) + notes("E4", 0.18, 0.65, at=0.2) + notes("D4", 0.3, 0.65, at=0.4)
    sound.play("marimba", tune, level=0.9)
    sound.play("clarinet", lower_voice, level=0.6)
    sound.play("nylon-guitar", run("G3 D4 G4 B4 D5", 0.03, 0.9, 0.6, at=0.8), level=0.7)
    sound.play("vibraphone", notes("G5", 0.9, 0.55, at=0.8), level=0.5)


@effect("RES_STAMP", seconds=0.6, loudness=-12.5, hall=0.08)
def judge_stamp(sound: Layers):
    sound.add(kick(0.9), level=0.55)
    sound.add(clap(0.8), level=0.5)
    sound.add(pop(260, 110, 0.16, slide=0.03), level=0.45)
    sound.play("standard-kit", notes("lowblock", 0.1, 1), level=0.8)
    sound.add(knock(0.06, 400, 2500, ring=0.012, seed=6), level=0.3, at=0.004)
    sound.play("celesta", notes("G5", 0.3, 0.6), level=0.25, at=0.03)


@effect("RES_BOX_OPEN", seconds=1.1, loudness=-13.5, hall=0.12)
def prize_box_opens(sound: Layers):
    sound.add(pop(330, 950, 0.16), level=0.9)
    sound.add(knock(0.05, 600, 4000, ring=0.009, seed=8), level=0.3)
    sound.play("music-box", run("G5 B5 G6", 0.06, 0.1, 0.7, last=0.5, crescendo=0.05), level=0.8, at=0.07)
    sound.add(glitter(8, 0.4), level=0.5, at=0.1)


@effect("RES_GIFT_GET", seconds=1.8, loudness=-13, hall=0.15)
def reward(sound: Layers):
    last = 0.39
    tune = notes("D6", 0.12, 0.8) + notes("B5", 0.12, 0.75, at=0.13) + notes("D6", 0.12, 0.8, at=0.26)
    sound.play("music-box", tune + notes("G6", 0.7, 0.9, at=last), level=0.9)
    bass = run("G4 B4 D5", 0.13, 0.1, 0.8) + notes("G4", 0.3, 0.8, at=last) + notes("G5", 0.3, 0.9, at=last)
    sound.play("pizzicato", bass, level=0.7)
    sound.play("strings", notes("D4 G4 B4 D5", 0.7, 0.75, at=last), level=0.6)
    sound.add(glitter(10, 0.5), level=0.5, at=0.4)


@effect("BONUS_GET", seconds=0.6, loudness=-15, hall=0.08)
def bonus(sound: Layers):
    sound.add(pop(500, 1150, 0.1, slide=0.015), level=0.6)
    sound.play("celesta", notes("B5", 0.1, 0.75) + notes("E6", 0.35, 0.85, at=0.06), level=0.8, at=0.02)
    sound.play("ukulele", notes("E5", 0.2, 0.8), level=0.3, at=0.02)


@effect("GAUGE_UP", seconds=1.5, loudness=-14.5, hall=0.1)
def gauge_fills(sound: Layers):
    """Rises for one second, like the gauge."""
    sound.add(whoosh(1.02, 400, 4500, peak=0.92), level=0.5)
    sound.play("marimba", run("G4 A4 B4 D5 E5 G5 A5 B5 D6 E6 G6", 0.092, 0.1, 0.5, crescendo=0.035), level=0.8)
    sound.play("celesta", notes("G6", 0.5, 0.8), level=0.7, at=0.95)
    sound.add(glitter(5, 0.2, lowest=95), level=0.35, at=0.95)
