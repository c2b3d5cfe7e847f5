"""Finds the sources of music and effects, and their files in content/."""
import sys
from pathlib import Path

from effects import cards, menus, puzzle, results, rhythm  # noqa: F401 (registers the effects)

from .effect import EFFECTS

STUDIO = Path(__file__).parents[1]
CONTENT = STUDIO.parent / "content"
SCORES = {path.stem: path for path in sorted((STUDIO / "music").glob("*.txt"))}


def content_file(name: str) -> Path:
    """Returns the file that the game plays."""
    if name in EFFECTS:
        return CONTENT / "sounds/Se" / f"{name}.ogg"
    folder = "songs" if name.startswith("BGM_") else "sounds/Bgm"
    return CONTENT / folder / f"{name}.ogg"


def choose_names(arguments: list[str]) -> list[str]:
    """Returns the names that the user has entered, or all if there are none."""
    unknown = [name for name in arguments if name not in EFFECTS and name not in SCORES]
    if unknown:
        sys.exit(f"Unknown: {' '.join(unknown)}\n\nMusic: {' '.join(SCORES)}\n\nEffects: {' '.join(sorted(EFFECTS))}")
    return arguments or [*EFFECTS, *SCORES]
