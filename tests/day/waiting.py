"""The only way in which the day lets time pass: until something is so."""
import time

LIMIT = 90  # seconds; only a failure takes that long


class Failure(Exception):
    pass


# Each of them raises a Failure when waiting has become pointless, as after a crash.
alarms = []


def until(what, look, limit=None):
    """Looks again and again, and answers the first thing seen that is true."""
    end = time.monotonic() + (limit or LIMIT)
    while not (seen := look()):
        for alarm in alarms:
            alarm()
        if time.monotonic() > end:
            raise Failure(f"waited in vain for {what}")
        time.sleep(0.03)
    return seen


def until_equal(what, look, wanted):
    try:
        until(what, lambda: look() == wanted)
    except Failure as failure:
        raise Failure(f"{failure}\n  wanted: {wanted!r}\n  seen:   {look()!r}") from None


def expect(is_so, complaint):
    if not is_so:
        raise Failure(complaint)
