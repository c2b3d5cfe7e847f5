"""Notes for sound effects. Times and lengths are in seconds."""
from .harmony import read_pitch
from .note import Note
from .soundfont import DRUMS

# At this tempo, a second has four sixteenths.
TEMPO = 60
SIXTEENTHS_PER_SECOND = 4

G_MAJOR = "G3 D4 G4 B4 D5 G5"


def notes(names: str, length: float, loudness: float, at: float = 0) -> list[Note]:
    """Returns notes or drums that are played together."""
    start, length = at * SIXTEENTHS_PER_SECOND, length * SIXTEENTHS_PER_SECOND
    return [Note(start, length, name if name in DRUMS else read_pitch(name), loudness) for name in names.split()]


def melody(names: str, rhythm: list[tuple[float, float]], loudness: float) -> list[Note]:
    """Returns notes with the starts and lengths of a rhythm."""
    result = []
    for name, (start, length) in zip(names.split(), rhythm):
        result += notes(name, length, loudness, at=start)
    return result


def transpose(original: list[Note], half_steps: int) -> list[Note]:
    return [note._replace(pitch=note.pitch + half_steps) for note in original]


def run(names: str, gap: float, length: float, loudness: float, at: float = 0, last: float | None = None,
        crescendo: float = 0) -> list[Note]:
    """Returns notes that follow each other after a gap. Each is louder than the one before by `crescendo`."""
    result = []
    for i, name in enumerate(names.split()):
        result += notes(name, length, loudness + i * crescendo, at + i * gap)
    if last is not None:
        result[-1] = result[-1]._replace(length=last * SIXTEENTHS_PER_SECOND)
    return result


def harp_run(names: str, gap: float, loudness: float = 0.7, last: float = 0.9, at: float = 0) -> list[Note]:
    """Returns a quick run that becomes louder and ends with a note that rings."""
    crescendo = 0.2 * loudness / len(names.split())
    return run(names, gap, 3 * gap, 0.8 * loudness, at, last, crescendo)
