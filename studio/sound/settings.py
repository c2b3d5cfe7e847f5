"""Reads settings in scores and spoken lines, and reports mistakes in all sources."""
from contextlib import contextmanager
from dataclasses import fields
from typing import Any

# Lowest and highest values. They find typing errors such as pan=30 instead of pan=0.3.
LIMITS = {
    "tempo": (20, 400), "swing": (0.5, 0.75), "loudness": (-50, 0), "pan": (-1, 1), "hall": (0, 1), "duck": (0, 1),
    "lowcut": (0, 20000), "highcut": (0, 20000),
}


class Mistake(SystemExit):
    """A mistake in a score, an effect or a spoken line. Unless it is caught, the program ends with its message."""


@contextmanager
def mistakes_in(place: str):
    """Adds the place to errors, so that the author finds the mistake."""
    try:
        yield
    except KeyError as error:
        raise Mistake(f"{place}: {error} doesn't exist") from error
    except (NameError, TypeError, ValueError) as error:
        raise Mistake(f"{place}: {error}") from error


def add_new(items: dict[str, Any], name: str, item: Any):
    if name in items:
        raise ValueError(f"{name} exists already")
    items[name] = item


def apply_settings(target: Any, settings: list[str]):
    """Sets the fields of a dataclass from texts such as "pan=0.5"."""
    for setting in settings:
        name, _, value = setting.partition("=")
        set_field(target, name, value)


def set_field(target: Any, name: str, text: str):
    """Sets a field to a text or number, depending on its type."""
    types = {field.name: field.type for field in fields(target)}
    if types.get(name) not in (str, int, float):
        raise ValueError(f"unknown setting {name}")

    try:
        value = types[name](text)
    except ValueError as error:
        raise ValueError(f"{name} needs a number, not '{text}'") from error
    if name in LIMITS:
        lowest, highest = LIMITS[name]
        if not lowest <= value <= highest:
            raise ValueError(f"{name} must be from {lowest} to {highest}")
    setattr(target, name, value)
