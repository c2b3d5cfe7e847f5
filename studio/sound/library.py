"""Finds the sources of music, effects and lines, and their files in content/."""
import sys
from importlib import import_module
from pathlib import Path

from .effect import EFFECTS
from .excerpt import read_excerpts
from .lines import read_lines

STUDIO = Path(__file__).parents[1]
CONTENT = STUDIO.parent / "content"
SCORES = {path.stem: path for path in sorted((STUDIO / "music").glob("*.txt"))}
EXCERPTS = read_excerpts(songs=SCORES)
LINES = read_lines()

for file in sorted((STUDIO / "effects").glob("*.py")):
    import_module(f"effects.{file.stem}")  # adds its effects to EFFECTS


def content_file(name: str) -> Path:
    """Returns the file that the game plays."""
    if name in EFFECTS:
        return CONTENT / "sounds/Se" / f"{name}.ogg"
    if name in LINES:
        return CONTENT / "sounds/Voice" / f"{name}.ogg"
    folder = "songs" if name.startswith("BGM_") else "sounds/Bgm"
    return CONTENT / folder / f"{name}.ogg"


def choose_names(arguments: list[str]) -> list[str]:
    """Returns the names that the user has entered, or all if there are none. VO_0001 means all lines of this idol."""
    if not arguments:
        return [*EFFECTS, *LINES, *SCORES, *EXCERPTS]

    names = []
    for argument in arguments:
        lines = [name for name in LINES if name == argument or name.startswith(f"{argument}_")]
        if not lines and argument not in {*EFFECTS, *SCORES, *EXCERPTS}:
            sys.exit(f"Unknown: {argument}\n\nMusic: {' '.join([*SCORES, *EXCERPTS])}\n\nEffects: {' '.join(sorted(EFFECTS))}\n\n"
                     "Lines: see studio/voices/lines.tsv")
        names += lines or [argument]
    return names
