"""Sings phrases. The network forms the words as if it spoke them, and only its vocal cords follow the melody."""
from typing import NamedTuple

import numpy as np
from scipy.ndimage import gaussian_filter1d, uniform_filter1d
from scipy.signal import resample_poly

from .mixing import hearing_power
from .speaker import Speaker
from .syllables import HELD, read_syllables
from .voice import FRAME_SECONDS, HALF_FRAME, VOICE_RATE, Plan, make_plan, speak, start_times
from .waves import SAMPLE_RATE, fade_in, fade_out, frequency, time_axis

LEAD_IN = 0.5  # seconds of sound before the first note
FIRST_VOWEL = 24  # frame in which the first vowel starts
LOUD, SILENT = 9.2, -9  # in the network's unit
HIGHEST_LOW_NOTE = 63  # at normal tape speed
LONG_NOTE = 0.42  # seconds
STOPS = ("k", "t", "p", "ɡ", "d", "b")
CALM_TEXT = 150  # The network holds vowels best in the style for texts with this length.

# Sounds are heard before their frame starts, but vowels follow some consonants late. Measured in seconds.
EARLY = 0.07
EARLY_HALF_FRAMES = 2 * EARLY / FRAME_SECONDS
LATE_AFTER = {
    "k": 0.022, "kʲ": 0.016, "ɡ": 0.007, "ɡʲ": 0.002, "s": 0.022, "ɕ": 0.02, "ʣ": 0.01, "ʥ": 0.008, "t": 0.006,
    "ʨ": 0.018, "ʦ": 0.03, "h": 0.022, "ç": 0.025, "ɸ": 0.022, "p": 0.009, "pʲ": -0.005, "bʲ": -0.02, "mʲ": -0.03,
    "ɾ": -0.01, "ɾʲ": -0.014, "β": -0.012,
}
LATE_VOWELS = {"a": -0.007, "u": 0.006}


class SungNote(NamedTuple):
    start: float  # in seconds
    end: float
    pitch: float
    syllable: str


Phrase = list[SungNote]  # sung in one breath


class Syllable(NamedTuple):
    start: float  # of the vowel, in seconds
    end: float
    consonant: str
    vowel: str


# The network expects unvoiced sounds in a text. Without them, the vowels of a phrase such as "ra ra ra" turn into a
# hiss. So each phrase is followed by these, which are cut off again. Their times count from its end.
UNVOICED_ENDING = [
    Syllable(0.2, 0.5, "", "s"),
    Syllable(0.5, 1, "", "h"),
    Syllable(1, 1.3, "", "ɕ"),
    Syllable(1.3, 1.7, "", "h"),
    Syllable(1.7, 1.9, "n", "o"),
]


def sing_phrase(notes: Phrase, speaker: Speaker, seed: int, drift: float) -> np.ndarray:
    """Returns mono sound. It starts half a second before the first note."""
    start = notes[0].start
    notes = [note._replace(start=note.start - start, end=note.end - start) for note in notes]
    time = time_axis(notes[-1].end + 0.8) - LEAD_IN
    random = np.random.default_rng(seed)

    words = Words(notes, speaker)
    loudness = words.choose_loudness(random)
    pitch = words.choose_pitch(notes, drift, random)

    # The network can't sing high notes, so they are sung an octave lower, and raised later.
    is_high = np.array([note.pitch for note in notes]) - 12 * np.log2(speaker.tape_speed) > HIGHEST_LOW_NOTE
    sound = np.zeros(len(time))
    if not all(is_high):
        low = words.synchronize(words.sing(np.minimum(pitch, 360), loudness), time)  # Its high notes aren't used.
        sound += select_notes(low, time, notes, ~is_high)
    if any(is_high):
        high = words.synchronize(raise_octave(words.sing(pitch / 2, loudness), pitch / 2), time)
        sound += select_notes(high, time, notes, is_high)
    return sound


class Words:
    """The words of a phrase. Their times in the network's sound differ from those in the song."""

    def __init__(self, notes: Phrase, speaker: Speaker):
        end = notes[-1].end
        ending = [syllable._replace(start=end + syllable.start, end=end + syllable.end) for syllable in UNVOICED_ENDING]
        self.syllables = join_syllables(notes) + ending
        self.tape_speed = speaker.tape_speed

        sounds = [sound for syllable in self.syllables for sound in (syllable.consonant, syllable.vowel)]
        self.text = "".join(sounds) + "."
        self.style = (speaker.style(CALM_TEXT) + speaker.style(CALM_TEXT, change=0)) / 2  # half of the random change
        self.draft = make_plan(self.text, self.style)

        symbols = np.cumsum([0, *map(len, sounds[:-1])])  # the first one of each consonant and each vowel
        starts = np.array([syllable.start for syllable in self.syllables])
        early = np.array([earliness(syllable) for syllable in self.syllables])
        vowel_frames = FIRST_VOWEL + np.round((starts * self.tape_speed + early) / FRAME_SECONDS).astype(int)
        self.lengths = self.choose_lengths(symbols[::2], vowel_frames)

        # When these sounds are heard, in half frames
        self.starts = start_times(self.lengths)[symbols] - EARLY_HALF_FRAMES
        self.draft_starts = start_times(self.draft.lengths)[symbols] - EARLY_HALF_FRAMES

        # The same moments in the song and in the network's sound: all vowels, and a second before and after them
        heard = vowel_frames * FRAME_SECONDS - early
        self.song_times = [starts[0] - 1, *starts, starts[-1] + 1]
        self.network_times = [heard[0] - self.tape_speed, *heard, heard[-1] + self.tape_speed]

    def choose_lengths(self, consonants: np.ndarray, vowel_frames: np.ndarray) -> np.ndarray:
        """Returns the length of each symbol in frames. Consonants keep their natural lengths, if there is time."""
        lengths = []
        last_vowel, last_frame = "", 0  # the silence before the text
        for syllable, symbol, frame in zip(self.syllables, consonants, vowel_frames):
            natural_lengths = self.draft.lengths[symbol + 1:][:len(syllable.consonant)]
            consonant = fit_consonant(syllable.consonant, natural_lengths, (frame - last_frame) // 2)
            lengths += divide_vowel(last_vowel, frame - last_frame - sum(consonant)) + consonant
            last_vowel, last_frame = syllable.vowel, frame
        return np.array([*lengths, 8, 4, 4])  # the last vowel, the full stop, and the silence after it

    def choose_loudness(self, random: np.random.Generator) -> np.ndarray:
        """Returns a loudness that is like speech in consonants, steady in vowels, and silent in rests."""
        draft_time = np.interp(np.arange(2 * self.lengths.sum()), self.starts, self.draft_starts)
        loudness = np.interp(draft_time, np.arange(len(self.draft.loudness)), self.draft.loudness)
        waver = gaussian_filter1d(random.standard_normal(len(loudness)), 12)
        waver = 0.25 * waver / waver.std()

        vowels, next_consonants = self.starts[1::2], self.starts[2::2]
        for syllable, vowel, next_consonant in zip(self.syllables, vowels, next_consonants):
            start, end = round(vowel) + 2, round(next_consonant)
            loudness[start:end] = LOUD + waver[start:end]
            syllable_end = round(2 * (FIRST_VOWEL + syllable.end * self.tape_speed / FRAME_SECONDS))
            if syllable_end < end - 4:
                fade = LOUD - 2.2 * np.arange(end - syllable_end + 2)
                loudness[syllable_end - 3:end - 1] = np.maximum(fade, SILENT)

        loudness[:round(self.starts[0]) - 1] = SILENT
        return gaussian_filter1d(loudness, 0.9)

    def choose_pitch(self, notes: Phrase, drift: float, random: np.random.Generator) -> np.ndarray:
        """Returns the melody in Hz."""
        time = (np.arange(2 * self.lengths.sum()) + 0.5) * HALF_FRAME / VOICE_RATE
        song_time = np.interp(time, self.network_times, self.song_times)
        # Where the sound is shortened later, its pitch has to be lower now.
        speed = np.gradient(time, song_time)
        return frequency(sing_melody(notes, song_time, drift, random)) / speed

    def sing(self, pitch: np.ndarray, loudness: np.ndarray) -> np.ndarray:
        """Returns the network's sound. The words are formed as if they were spoken at 240 Hz or higher."""
        spoken_pitch = np.maximum(pitch, 240)
        spoken_pitch[:round(self.starts[0]) - 2] = 0
        spoken_pitch[round(self.starts[-2 * len(UNVOICED_ENDING)]):] = 0
        return speak(self.text, self.style, Plan(self.lengths, spoken_pitch, loudness), pitch)

    def synchronize(self, sound: np.ndarray, time: np.ndarray) -> np.ndarray:
        """Returns the network's sound at these times of the song."""
        return sample(sound, np.interp(time, self.song_times, self.network_times) * VOICE_RATE)


def join_syllables(notes: Phrase) -> list[Syllable]:
    """Returns the syllables with their symbols. Those that are held over several notes are joined."""
    joined = []
    for note in notes:
        if note.syllable == HELD:
            joined[-1] = joined[-1]._replace(end=note.end)
        else:
            joined.append(note)

    sounds = read_syllables([note.syllable for note in joined])
    return [Syllable(note.start, note.end, consonant, vowel) for note, (consonant, vowel) in zip(joined, sounds)]


def earliness(syllable: Syllable) -> float:
    """Returns how many seconds before its frame a vowel is heard."""
    return EARLY - LATE_AFTER.get(syllable.consonant, 0) - LATE_VOWELS.get(syllable.vowel[0], 0)


def fit_consonant(consonant: str, natural_lengths: np.ndarray, available: int) -> list[int]:
    """Returns the length of each symbol in frames."""
    longest = 2 if consonant.startswith(STOPS) else 4
    lengths = [int(np.clip(length, 1 if i else 2, longest)) for i, length in enumerate(natural_lengths)]
    while sum(lengths) > max(available, 1):
        lengths[np.argmax(lengths)] -= 1
    return lengths


def divide_vowel(vowel: str, length: int) -> list[int]:
    """Returns the length of each symbol. The second one is a length mark or an n."""
    if len(vowel) < 2:
        return [length]
    second = int(np.clip(length // 3, 1, 5))
    return [length - second, second]


def sing_melody(notes: Phrase, song_time: np.ndarray, drift: float, random: np.random.Generator) -> np.ndarray:
    """Returns the pitch in half steps: the notes with a scoop into the first, glides, vibrato and some drift."""
    time = np.arange(-LEAD_IN, notes[-1].end + 1, 0.005)
    pitch = np.full(len(time), float(notes[0].pitch))
    for note in notes:
        pitch[time >= note.start - 0.02] = note.pitch

    smooth = gaussian_filter1d(pitch, 4)
    pitch = smooth + 0.25 * (smooth - gaussian_filter1d(pitch, 12))
    pitch -= random.uniform(0.8, 1.3) * np.exp(-np.maximum(time + 0.04, 0) / 0.06)

    vibrato = 2 * np.pi * (5.7 + 0.4 * random.uniform(-1, 1))
    for note in notes:
        if note.end - note.start > LONG_NOTE:
            since = time - note.start - 0.24
            depth = 0.32 * fade_in(since, 0.35) * fade_out(time, note.end, 0.08)
            pitch += depth * np.sin(vibrato * since)

    for width, size in ((60, 0.05), (8, 0.025)):
        change = gaussian_filter1d(random.standard_normal(len(time)), width)
        pitch += change / change.std() * size * drift
    return np.interp(song_time, time, pitch)


def raise_octave(sound: np.ndarray, pitch: np.ndarray) -> np.ndarray:
    """Adds the sound to itself, half a period earlier and later. This removes every second overtone."""
    middles = (np.arange(len(pitch)) + 0.5) * HALF_FRAME - 0.5
    periods = np.cumsum(pitch) * HALF_FRAME / VOICE_RATE
    now = np.interp(np.arange(len(sound)), middles, periods)
    earlier, later = (sample(sound, np.interp(now + shift, periods, middles)) for shift in (-0.5, 0.5))
    return 0.5 * sound + 0.25 * earlier + 0.25 * later


def sample(sound: np.ndarray, positions: np.ndarray) -> np.ndarray:
    """Returns the values at these positions, which can be between two samples."""
    finer = resample_poly(sound, 8, 1)
    return np.interp(positions * 8, np.arange(len(finer)), finer)


def select_notes(sound: np.ndarray, time: np.ndarray, notes: Phrase, is_selected: np.ndarray) -> np.ndarray:
    """Returns only some of the notes, with equally loud vowels."""
    gains = vowel_gains(sound, time, notes)
    starts = [-1, *(note.start - 0.045 for note in notes[1:]), time[-1] + 1]
    selected = np.zeros(len(time))
    for i in np.flatnonzero(is_selected):
        selected += sound * gains[i] * fade_in(time - starts[i], 0.03) * fade_out(time, starts[i + 1] + 0.03, 0.03)
    return selected


def vowel_gains(sound: np.ndarray, time: np.ndarray, notes: Phrase) -> np.ndarray:
    """Returns how much louder each note has to be."""
    volume = np.sqrt(uniform_filter1d(hearing_power(sound[:, None]), int(0.03 * SAMPLE_RATE)).clip(1e-12))
    volumes = []
    for note in notes:
        is_vowel = (time > note.start + 0.04) & (time < max(note.end - 0.05, note.start + 0.08))
        volumes.append(np.percentile(volume[is_vowel], 70))
    return 0.1 / np.maximum(volumes, 0.12 * np.median(volumes))
