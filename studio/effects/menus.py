"""Effects of menus and dialogs."""
from sound.drums import clap
from sound.effect import Layers, effect
from sound.noises import glitter, pop, whoosh
from sound.phrases import harp_run, notes, run


@effect("SE_TAP", seconds=0.12, loudness=-17)
def light_touch(sound: Layers):
    sound.add(pop(620, 1180, 0.1, slide=0.012), level=1)
    sound.play("synth-pluck", notes("G6", 0.05, 0.5), level=0.12)


@effect("SE_OK", seconds=0.55, loudness=-14.5, hall=0.12)
def accept(sound: Layers):
    """Two quick notes upward."""
    sound.add(pop(500, 900, 0.08), level=0.25)
    sound.play("music-box", notes("D6", 0.1, 0.7) + notes("G6", 0.3, 0.9, at=0.075), level=0.7)
    sound.play("glass-bell", notes("D6", 0.1, 0.5), level=0.35)
    sound.play("glass-bell", notes("G6", 0.1, 0.6), level=0.5, at=0.075)


@effect("SE_CANCEL", seconds=0.4, loudness=-15, hall=0.06)
def cancel(sound: Layers):
    """Two quick notes downward."""
    sound.add(pop(900, 420, 0.12, slide=0.04), level=0.2)
    sound.play("marimba", notes("G5", 0.1, 0.8) + notes("D5", 0.2, 0.7, at=0.08), level=1)


@effect("SE_OPEN", seconds=0.75, loudness=-15, hall=0.12)
def open_dialog(sound: Layers):
    """A music box runs upward."""
    sound.add(whoosh(0.24, 400, 2200, peak=0.4), level=0.22)
    climb = run("D5 G5", 0.045, 0.1, 0.75) + run("B5 D6", 0.045, 0.1, 0.8, at=0.09, last=0.3, crescendo=0.05)
    sound.play("music-box", climb, level=0.8)


@effect("SE_CLOSE", seconds=0.5, loudness=-16, hall=0.08)
def close_dialog(sound: Layers):
    """A music box runs downward."""
    sound.add(whoosh(0.24, 400, 2600, peak=0.3)[::-1], level=0.3)
    sound.play("music-box", run("D6 G5 D5", 0.055, 0.1, 0.75, last=0.25, crescendo=-0.05), level=0.7)


@effect("SE_BACK", seconds=0.4, loudness=-16, hall=0.05)
def go_back(sound: Layers):
    sound.play("marimba", notes("E5", 0.1, 0.6) + notes("B4", 0.2, 0.7, at=0.07), level=0.9)
    sound.play("ukulele", notes("B3", 0.15, 0.6), level=0.25)


@effect("SE_NEXT", seconds=0.4, loudness=-16, hall=0.05)
def turn_page(sound: Layers):
    sound.add(whoosh(0.16, 700, 3800, peak=0.3), level=0.5)
    sound.play("marimba", notes("G5", 0.08, 0.6) + notes("B5", 0.15, 0.75, at=0.055), level=0.5)
    sound.add(pop(600, 1000, 0.08), level=0.3, at=0.055)


@effect("SE_LOGIN", seconds=1.1, loudness=-13.5, hall=0.12)
def login_stamp(sound: Layers):
    """A stamp lands, and bells thank the player."""
    sound.add(pop(260, 90, 0.16, slide=0.03), level=0.5)
    sound.add(clap(0.6), level=0.12)
    thanks = run("B5 D6", 0.08, 0.1, 0.8, crescendo=0.05) + notes("G6", 0.5, 0.95, at=0.16)
    sound.play("music-box", thanks, level=1.3, at=0.06)
    sound.play("glass-bell", notes("G6", 0.1, 0.5), level=0.6, at=0.22)


@effect("SE_COMPLETE", seconds=1.7, loudness=-13, hall=0.18)
def download_finished(sound: Layers):
    sound.play("celesta", run("G5 B5 D6 G6", 0.11, 0.6, 0.75), level=0.9)
    sound.play("harp", harp_run("G4 B4 D5 G5", 0.11), level=0.6)
    sound.add(glitter(7, 0.35), level=0.4, at=0.33)


@effect("SE_DL_END", seconds=0.7, loudness=-14.5, hall=0.1)
def level_up(sound: Layers):
    """Also played when a piece of an ornament lands."""
    sound.add(pop(420, 900, 0.1), level=0.5)
    sound.play("celesta", notes("D6", 0.1, 0.7) + notes("G6", 0.4, 0.85, at=0.07), level=0.8, at=0.02)
    sound.play("ukulele", notes("D5", 0.3, 0.7), level=0.3, at=0.07)


@effect("SE_CACHE_CLEAR", seconds=1, loudness=-15, hall=0.1)
def clear_cache(sound: Layers):
    """A broom sweeps twice, then everything shines."""
    sound.add(whoosh(0.2, 1200, 4000, peak=0.5), level=0.35)
    sound.add(whoosh(0.24, 1500, 5000, peak=0.4), level=0.4, at=0.2)
    sound.play("music-box", notes("D6", 0.1, 0.7) + notes("A6", 0.4, 0.8, at=0.07), level=0.9, at=0.42)


@effect("XMAS_BELL_1", seconds=1.1, loudness=-15, hall=0.12)
def collection_banner(sound: Layers):
    shake_sleigh_bells(sound, times=5)
    tune = notes("D6", 0.12, 0.7) + notes("D6", 0.12, 0.6, at=0.1) + notes("G6", 0.4, 0.8, at=0.2)
    sound.play("celesta", tune, level=0.8)
    sound.play("glass-bell", notes("G6", 0.1, 0.4), level=0.5)


@effect("XMAS_BELL_2", seconds=2, loudness=-13.5, hall=0.15)
def rare_collection_banner(sound: Layers):
    shake_sleigh_bells(sound, times=10)
    climb = notes("G5", 0.1, 0.7) + notes("B5", 0.1, 0.7, at=0.1) + notes("D6", 0.1, 0.75, at=0.2)
    answer = notes("G6", 0.1, 0.8, at=0.3) + notes("D6", 0.1, 0.7, at=0.5) + notes("G6", 0.7, 0.9, at=0.6)
    sound.play("celesta", climb + answer, level=0.8)
    sound.play("tubular-bells", notes("G5", 0.8, 0.7, at=0.6), level=0.5)
    sound.add(glitter(10, 0.6), level=0.4, at=0.3)


def shake_sleigh_bells(sound: Layers, times: int):
    strokes = []
    for i in range(times):
        strokes += notes("sleighbells", 0.1, 0.9 if i % 2 == 0 else 0.65, at=0.1 * i)
    sound.play("standard-kit", strokes, level=0.8)
