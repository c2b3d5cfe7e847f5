"""Effects of the rhythm game."""
import numpy as np

from sound.drums import clap, kick, snare
from sound.effect import Layers, effect
from sound.instruments import play
from sound.mixing import pan
from sound.noises import applause, glitter, shimmer
from sound.phrases import G_MAJOR, notes
from sound.waves import SAMPLE_RATE

# In seconds. The game starts each hit silently and pauses it before HIT_START, because resuming a sound is faster.
HIT_START = 0.01
HIT_LENGTH = 0.14


@effect("SE_IN_RTM_001", seconds=HIT_START + HIT_LENGTH, loudness=-13, fade=0)
def clap_hit(sound: Layers):
    echo = 0.03
    add_hit(sound, pan(clap(1)[int(echo * SAMPLE_RATE):]))


@effect("SE_IN_RTM_002", seconds=HIT_START + HIT_LENGTH, loudness=-13, fade=0)
def tambourine_hit(sound: Layers):
    add_hit(sound, play("standard-kit", notes("tambourine", 0.1, 1), tempo=60))


@effect("SE_IN_RTM_003", seconds=HIT_START + HIT_LENGTH, loudness=-13, fade=0)
def snare_hit(sound: Layers):
    add_hit(sound, pan(snare(0.9)))


@effect("SE_IN_RTM_004", seconds=HIT_START + HIT_LENGTH, loudness=-13, fade=0)
def bell_hit(sound: Layers):
    add_hit(sound, play("celesta", notes("G6", 0.1, 0.9), tempo=60))


def add_hit(sound: Layers, hit: np.ndarray):
    """Adds a short, dry hit without the soft beginning of its instrument."""
    volume = np.abs(hit).max(axis=1)
    attack = np.flatnonzero(volume > 0.05 * volume.max())[0]
    hit = hit[attack:][:int(HIT_LENGTH * SAMPLE_RATE)]
    sound.add(hit * np.linspace(1, 0, len(hit))[:, None] ** 1.5, level=1, at=HIT_START)


@effect("SE_IN_RTM_FINISH", seconds=2.05, loudness=-11, hall=0.18, words=(0.04, 1.18))
def last_hit(sound: Layers):
    """The band stops abruptly, the leader speaks, and the audience claps."""
    sound.play("standard-kit", notes("crash", 0.05, 0.9) + notes("kick", 0.2, 1), level=0.9)
    sound.play("brass", notes(G_MAJOR, 0.05, 0.95), level=0.9)
    sound.add(kick(1), level=0.9)

    sound.play("strings", notes("G1 G2 D3", 1.1, 0.85), level=0.7)
    sound.add(shimmer(1.15, is_falling=True), level=0.35, at=0.04)

    sound.add(applause(1.4, people=70), level=1.1, at=0.8)
    sound.play("celesta", notes("G6", 0.6, 0.9, at=1.15) + notes("B6", 0.6, 0.8, at=1.24), level=0.6)
    sound.add(glitter(12, 0.5), level=0.5, at=1.15)
