"""Notes, and the unit of their times."""
from typing import NamedTuple

# In sixteenths
BEAT = 4
HALF_BAR = 8
BAR = 16


class Note(NamedTuple):
    """A note, or a stroke on a drum."""
    start: float  # in sixteenths
    length: float  # in sixteenths
    pitch: int | str  # a drum's name in drum parts
    loudness: float  # 0 to 1
    syllable: str = ""
