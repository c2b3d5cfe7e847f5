"""Says a line. The network plans each sound, and the melody comes from the accents and the speaker's character."""
import re
from dataclasses import replace
from fractions import Fraction

import numpy as np
from scipy import signal
from scipy.ndimage import gaussian_filter1d

from .lines import Delivery
from .pronunciation import VOWELS, Pronunciation
from .speaker import MANNER, TIMBRE, Speaker, change_randomly
from .voice import FRAME_SECONDS, HALF_FRAME, VOICE_RATE, Plan, make_plan, speak, start_times
from .waves import SAMPLE_RATE, band

SILENCE = -9.5  # loudness in the network's unit
UNVOICED = "sɕʨʦkpthçɸʲʔ"  # Vowels after these consonants can be whispered.
NOT_HEARD = "ʔ!?. "  # at the end of a text


def say(pronunciation: Pronunciation, speaker: Speaker, delivery: Delivery, take: int, seed: int) -> np.ndarray:
    """Returns mono sound. Each take differs a little, like real recordings. Take 0 is exactly as planned."""
    text, melody = pronunciation
    style = speaker.style(len(text))
    if take:
        random = np.random.default_rng(take)
        delivery = vary_delivery(delivery, random)
        vary_style(style, random)

    utterance = Utterance(Draft(text, style), speaker, delivery)
    pitch = utterance.choose_pitch(melody, np.random.default_rng(take or seed))
    sound = speak(text, style, Plan(utterance.lengths, pitch, utterance.choose_loudness()))
    return utterance.finish(sound.astype(float))


def vary_delivery(delivery: Delivery, random: np.random.Generator) -> Delivery:
    return replace(
        delivery,
        pace=delivery.pace * random.uniform(0.93, 1.13),
        pitch=delivery.pitch + random.uniform(-1, 1),
        liveliness=delivery.liveliness * random.uniform(1, 1.25),
        effort=random.uniform(-0.5, 0.5),
        attack=random.uniform(0, 2.5),
    )


def vary_style(style: np.ndarray, random: np.random.Generator):
    timbre, manner = random.uniform(0, 0.8), random.uniform(0, 1)
    change_randomly(style[TIMBRE], random, timbre)
    change_randomly(style[MANNER], random, manner)


class Draft:
    """How the network would say a line. Sounds are indexes in the text, and times are in half frames."""

    def __init__(self, text: str, style: np.ndarray):
        self.text = text
        self.style = style
        self.plan = make_plan(text, style)
        self.starts = start_times(self.plan.lengths)
        self.average_pitch = np.median(self.plan.pitch[self.plan.pitch > 60])

        # The last vowel that isn't whispered can be held, together with its length mark and ん.
        vowels = [i for i, symbol in enumerate(text) if symbol in VOWELS]
        self.vowel = max([vowel for vowel in vowels if not self.is_whispered(vowel)] or vowels)
        self.vowel_end = self.vowel + len(re.match(".[ːɴ]*", text[self.vowel:])[0])
        self.ends_with_vowel = not text[self.vowel_end:].strip(NOT_HEARD)

    def is_whispered(self, vowel: int) -> bool:
        return self.text[vowel - 1] in UNVOICED and self.voiced_fraction(vowel) <= 0.5

    def voiced_fraction(self, sound: int) -> float:
        pitch = self.plan.pitch[self.starts[sound]:self.starts[sound + 1]]
        return (pitch > 0.6 * self.average_pitch).mean()


def choose_lengths(draft: Draft, speaker: Speaker, delivery: Delivery) -> np.ndarray:
    """Returns the length of each symbol in frames, with the silence before and after the text."""
    lengths = make_plan(draft.text, draft.style, speed=0.25).lengths / 4  # more precise than at full speed
    sounds = lengths[1:-1]
    if draft.ends_with_vowel:
        # What the network would only breathe is left out.
        for i in range(draft.vowel, draft.vowel_end):
            sounds[i] = max(sounds[i] * draft.voiced_fraction(i), 1)

    # Keep pauses short.
    for pause in re.finditer("[,.!?] ", draft.text):
        mark, space = pause.start(), pause.start() + 1
        sounds[mark] = min(sounds[mark], 1.5)
        sounds[space] = min(sounds[space], 2.5 if draft.text[mark] == "," else 5)

    lengths /= speaker.pace * delivery.pace
    held = draft.vowel + 1 if draft.text[draft.vowel + 1] == "ː" else draft.vowel
    sounds[held] += delivery.hold / FRAME_SECONDS

    audible = sounds[:draft.vowel_end] if draft.ends_with_vowel else sounds[:-1]
    lengths *= speaker.tape_speed * min(1, delivery.max / FRAME_SECONDS / audible.sum())

    # Round the ends instead of the lengths, so that the errors don't add up.
    ends = np.round(np.cumsum(np.maximum(lengths, 0.6)))
    return np.diff(ends, prepend=0).clip(1).astype(int)


class Utterance:
    """How a speaker says a line. Times are in half frames."""

    def __init__(self, draft: Draft, speaker: Speaker, delivery: Delivery):
        self.draft = draft
        self.speaker = speaker
        self.delivery = delivery
        self.mark = draft.text[-1]

        self.lengths = choose_lengths(draft, speaker, delivery)
        self.starts = start_times(self.lengths)
        self.time = np.arange(self.starts[-1])
        self.vowel_start, self.vowel_end = self.starts[draft.vowel], self.starts[draft.vowel_end]
        self.vowel_progress = np.clip((self.time - self.vowel_start) / (self.vowel_end - self.vowel_start), 0, 1)

        # Only the consonant of a whispered last vowel is heard.
        last_sound = len(draft.text.rstrip(NOT_HEARD)) - 1
        self.end = self.vowel_end if draft.ends_with_vowel else self.starts[last_sound] + 1

    def choose_pitch(self, melody: dict[int, float], random: np.random.Generator) -> np.ndarray:
        """Returns the pitch in Hz. It is at most 40 where nobody should hear it."""
        draft_pitch = self.stretch(self.draft.plan.pitch)
        in_vowel = (self.time > self.vowel_start) & (self.time < self.vowel_end)
        after_vowel = self.draft.ends_with_vowel & (self.time >= self.vowel_end)
        is_voiced = in_vowel | (draft_pitch > 0.5 * self.draft.average_pitch) & ~after_vowel

        is_clear = is_voiced & (draft_pitch > 0.65 * self.draft.average_pitch)
        clear_pitch = np.interp(self.time, self.time[is_clear], draft_pitch[is_clear])
        half_steps = self.smooth(melody) + self.disturb(clear_pitch, random) + self.tremble() + self.delivery.pitch
        average = self.speaker.pitch / self.speaker.tape_speed
        return np.where(is_voiced, average * 2 ** (half_steps / 12), np.minimum(draft_pitch, 40))

    def smooth(self, melody: dict[int, float]) -> np.ndarray:
        """Returns the melody in half steps, with the rise or fall at the end of the line."""
        times = [0.4 * self.starts[i] + 0.6 * self.starts[i + 1] for i in melody]
        accents = np.array([*melody.values()]) * self.speaker.liveliness * self.delivery.liveliness
        rise = {"!": self.speaker.rise, "?": 7, ".": -1}[self.mark] + self.delivery.rise
        half_steps = gaussian_filter1d(np.interp(self.time, times, accents), 2.2 * self.speaker.tape_speed)
        return half_steps + rise * self.vowel_progress ** 1.4

    def disturb(self, draft_pitch: np.ndarray, random: np.random.Generator) -> np.ndarray:
        """Returns small changes in half steps: consonants disturb the pitch, and nobody holds it perfectly."""
        half_steps = 12 * np.log2(draft_pitch / self.draft.average_pitch)
        consonants = (half_steps - gaussian_filter1d(half_steps, 7)).clip(-1.5, 1.5)
        drift = gaussian_filter1d(random.standard_normal(len(self.time)), 4)
        return 0.5 * consonants + 0.48 * drift

    def tremble(self) -> np.ndarray:
        """Returns a vibration of the last vowel, like the bleating of a goat."""
        time = self.time - self.vowel_start
        seconds = time / 2 * FRAME_SECONDS / self.speaker.tape_speed
        fade_in = np.clip(time / 6, 0, 1)
        return 0.9 * self.delivery.tremble * np.sin(2 * np.pi * 8.5 * seconds) * fade_in * (self.time < self.vowel_end)

    def choose_loudness(self) -> np.ndarray:
        loudness = self.stretch(self.draft.plan.loudness) + self.tremble()
        if self.delivery.hold:
            vowel = slice(self.vowel_start, self.vowel_end - 3)
            held = loudness[vowel].max(initial=SILENCE) - 0.5 - 1.2 * self.vowel_progress[vowel]
            loudness[vowel] = np.maximum(loudness[vowel], held)

        loudness[loudness > 2] += self.delivery.effort  # vowels
        first_vowel = next(i for i, symbol in enumerate(self.draft.text) if symbol in VOWELS)
        loudness[self.starts[0]:self.starts[first_vowel] + 1] += self.delivery.attack
        fade = 2.5 if self.mark == "." else 5
        return (loudness - fade * (self.time + 1 - self.end).clip(0)).clip(SILENCE)

    def stretch(self, values: np.ndarray) -> np.ndarray:
        """Adapts the draft's pitch or loudness to the chosen lengths."""
        draft_time = np.interp(self.time + 0.5, [0, *self.starts], [0, *self.draft.starts]) - 0.5
        return np.interp(draft_time, np.arange(len(values)), values)

    def finish(self, sound: np.ndarray) -> np.ndarray:
        """Plays the tape at the speaker's speed, and removes breath and hiss after the last vowel."""
        ratio = Fraction(SAMPLE_RATE / (VOICE_RATE * self.speaker.tape_speed)).limit_denominator(300)
        sound = signal.resample_poly(sound, ratio.numerator, ratio.denominator)
        samples_per_half_frame = HALF_FRAME * float(ratio)
        time = np.arange(len(sound)) / samples_per_half_frame
        if self.draft.ends_with_vowel:
            hiss = sound - band(sound, high=4800, order=4)
            middle = 0.6 * self.vowel_start + 0.4 * self.end
            sound = sound - hiss * 0.9 * np.clip((time - middle) / 5, 0, 1)

        fade = 0.11 if self.mark == "." else 0.035
        if self.draft.text[-2] == "ʔ":
            fade = 0.012
        seconds_after_end = (time - self.end) * samples_per_half_frame / SAMPLE_RATE
        return sound * np.clip(1 - seconds_after_end / fade, 0, 1) ** 1.5
