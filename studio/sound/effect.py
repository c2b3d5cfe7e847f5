"""Puts sound effects together from layers."""
from dataclasses import dataclass
from pathlib import Path
from typing import Any, Callable

import numpy as np

from .instruments import play
from .mixing import add_at, gain, highest_loudness, limit, pan, reverb
from .note import Note
from .phrases import TEMPO
from .settings import add_new, mistakes_in
from .waves import SAMPLE_RATE, band


class Layers:
    """The sounds that make up an effect. They start after `at` seconds."""

    def __init__(self, seconds: float):
        self.track = np.zeros((int(seconds * SAMPLE_RATE), 2))

    def add(self, sound: np.ndarray, level: float, at: float = 0, position: float = 0):
        """Adds a sound. Mono sounds can have a position from left (-1) to right (1)."""
        add_at(self.track, level * (pan(sound, position) if sound.ndim == 1 else sound), at)

    def play(self, instrument: str, notes: list[Note], level: float, at: float = 0):
        self.add(play(instrument, notes, TEMPO), level, at)


@dataclass
class Effect:
    compose: Callable[[Layers], None]
    place: str  # file and line where mistakes are reported
    seconds: float
    loudness: float  # of the loudest 0.1 seconds, in LUFS
    hall: float = 0  # fraction of the sound that is added as reverb
    fade: float = 0.45  # fraction of the length that fades out
    words: tuple[float, float] | None = None  # start and end of what an idol says at the same time

    def render(self) -> np.ndarray:
        layers = Layers(self.seconds)
        with mistakes_in(self.place):
            self.compose(layers)
            if not layers.track.any():
                raise ValueError("the effect is silent")

        sound = layers.track
        fade_end(sound, int(self.seconds * self.fade * SAMPLE_RATE))
        return finish(sound, self)


EFFECTS: dict[str, Effect] = {}


def effect(name: str, **settings: Any) -> Callable:
    """Registers a function that composes the effect with this file name."""

    def register(compose: Callable) -> Callable:
        add_effect(name, compose, compose, settings)
        return compose
    return register


def effects(variants: dict[str, Any], **settings: Any) -> Callable:
    """Registers a function that composes several similar effects. Its second argument is the value of each name."""

    def register(compose: Callable) -> Callable:
        for name, value in variants.items():
            add_effect(name, lambda sound, value=value: compose(sound, value), compose, settings)
        return compose
    return register


def add_effect(name: str, compose: Callable[[Layers], None], source: Callable, settings: dict[str, Any]):
    code = source.__code__
    place = f"{Path(code.co_filename).name}({code.co_firstlineno})"
    with mistakes_in(place):
        add_new(EFFECTS, name, Effect(compose, place, **settings))


def fade_end(sound: np.ndarray, samples: int):
    sound[len(sound) - samples:] *= (np.cos(np.linspace(0, np.pi, samples)) / 2 + 0.5)[:, None]


def finish(sound: np.ndarray, effect: Effect) -> np.ndarray:
    if effect.hall:
        sound = np.pad(sound, ((0, int(0.35 * SAMPLE_RATE)), (0, 0)))
    sound = band(sound, low=90)
    if effect.hall:
        sound = sound + effect.hall * reverb(sound, 0.9)
    if effect.words:
        sound = make_room_for_words(sound, *effect.words)
    sound = limit(sound * gain(effect.loudness - highest_loudness(sound)), -2)

    # Cut the silence, and avoid a click at both ends.
    audible = np.flatnonzero(np.abs(sound).max(axis=1) > gain(-52))
    sound = sound[:audible[-1] + 1]
    fade_end(sound, min(len(sound) // 3, int(0.12 * SAMPLE_RATE)))
    sound[:60] *= np.linspace(0, 1, 60)[:, None]
    return sound


def make_room_for_words(sound: np.ndarray, start: float, end: float) -> np.ndarray:
    """Removes most of the range between 0.8 and 4.3 kHz while an idol speaks."""
    size = 2 * len(sound)  # Otherwise, the end would be heard at the beginning.
    frequencies = np.maximum(np.fft.rfftfreq(size, 1 / SAMPLE_RATE), 1)
    speech_range = np.interp(np.log2(frequencies), np.log2([500, 800, 4300, 6000]), [0, 1, 1, 0])
    spectrum = np.fft.rfft(sound, size, axis=0) * speech_range[:, None]
    removed = np.fft.irfft(spectrum, axis=0)[:len(sound)]

    time = np.arange(len(sound)) / SAMPLE_RATE
    speaking = np.interp(time, [start, start + 0.04, end - 0.05, end + 0.03], [0, 1, 1, 0])
    return sound - 0.88 * removed * np.sin(speaking * np.pi / 2)[:, None] ** 2
