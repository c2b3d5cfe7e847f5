"""Translates the syllables of a song to phonetic symbols."""
import re

HELD = "-"  # holds the vowel of the note before

CONSONANTS = {
    "": "", "k": "k", "ky": "kʲ", "g": "ɡ", "gy": "ɡʲ", "s": "s", "sh": "ɕ", "z": "ʣ", "j": "ʥ", "t": "t", "ch": "ʨ",
    "ts": "ʦ", "d": "d", "n": "n", "ny": "ɲ", "h": "h", "hy": "ç", "f": "ɸ", "b": "b", "by": "bʲ", "p": "p", "py": "pʲ",
    "m": "m", "my": "mʲ", "r": "ɾ", "ry": "ɾʲ", "w": "β", "y": "j",
}
BEFORE_I = {"k": "kʲ", "ɡ": "ɡʲ", "n": "ɲ", "h": "ç", "b": "bʲ", "p": "pʲ", "m": "mʲ", "ɾ": "ɾʲ"}
NASALS = dict.fromkeys("pbm", "m") | dict.fromkeys("tdnɾʦʨʣʥ", "n") | dict.fromkeys("kɡ", "ŋ")  # by the next consonant
SYLLABLE = re.compile(f"({'|'.join(CONSONANTS)})([aiueo])(n?)")


def check_syllables(syllables: list[str]):
    unknown = [syllable for syllable in syllables if syllable != HELD and not SYLLABLE.fullmatch(syllable)]
    if unknown:
        raise ValueError(f"can't sing {' '.join(unknown)}")


def read_syllables(syllables: list[str]) -> list[tuple[str, str]]:
    """Returns the consonant and vowel of each syllable. Vowels have two symbols, because short ones can't be held."""
    matches = [SYLLABLE.fullmatch(syllable) for syllable in syllables]
    consonants = [read_consonant(match[1], match[2]) for match in matches]
    sounds = []
    for match, consonant, next_consonant in zip(matches, consonants, [*consonants[1:], ""]):
        vowel = match[2]
        if match[3]:
            vowel += NASALS.get(next_consonant[:1], "ɴ")
        elif vowel == "u" or consonant + vowel == "i" and next_consonant[:1] in ("k", "s", "t"):
            vowel += "ɯ"  # In speech, these are often whispered.
        else:
            vowel += "ː"
        sounds.append((consonant, vowel))
    return sounds


def read_consonant(letters: str, vowel: str) -> str:
    consonant = CONSONANTS[letters]
    return BEFORE_I.get(consonant, consonant) if vowel == "i" else consonant
