"""Cuts short versions of finished songs."""
from pathlib import Path
from typing import Container, NamedTuple

import numpy as np

from .mixing import fade_away, master
from .note import BAR
from .score import Score
from .settings import add_new, mistakes_in
from .waves import SAMPLE_RATE

EXCERPTS_FILE = Path(__file__).parents[1] / "music/excerpts.tsv"

# In samples
EARLY = int(0.12 * SAMPLE_RATE)  # Singers start the first consonant before the bar, so each cut is early, too.
CROSSFADE = int(0.08 * SAMPLE_RATE)
RING_OUT = int(1.5 * SAMPLE_RATE)


class Excerpt(NamedTuple):
    """A row of excerpts.tsv."""
    song: str
    bars: list[tuple[int, int]]  # first and last bar of each range


def read_excerpts(songs: Container[str]) -> dict[str, Excerpt]:
    excerpts = {}
    _, *rows = EXCERPTS_FILE.read_text(encoding="utf-8").splitlines()
    for number, row in enumerate(rows, start=2):
        with mistakes_in(f"{EXCERPTS_FILE.name}({number})"):
            name, song, bars = row.split("\t")
            if song not in songs:
                raise ValueError(f"unknown song {song}")
            ranges = [text.split("-") for text in bars.split()]
            add_new(excerpts, name, Excerpt(song, [(int(first), int(last)) for first, last in ranges]))
    return excerpts


def cut_excerpt(excerpt: Excerpt, score: Score, song: np.ndarray) -> np.ndarray:
    """Joins some bars of a finished song."""
    song = np.pad(song, ((EARLY, 0), (0, 0)))
    bar = BAR * score.sixteenth * SAMPLE_RATE
    fade_in = np.linspace(0, 1, CROSSFADE)[:, None]
    track = np.zeros((CROSSFADE, 2))
    end = 0

    for first, last in excerpt.bars:
        # Each part rings out, until the next one replaces it.
        part = song[round((first - 1) * bar):round(last * bar) + EARLY + RING_OUT].copy()
        part[:CROSSFADE] = fade_in * part[:CROSSFADE] + (1 - fade_in) * track[end:end + CROSSFADE]
        track = np.concatenate([track[:end], part])
        end += round((last - first + 1) * bar)

    return fade_away(master(track[EARLY:], score.loudness))
