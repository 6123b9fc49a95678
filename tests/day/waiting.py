"""The only way in which the day lets time pass: until something is so."""
import time

LIMIT = 90  # seconds; only a failure takes that long


class Failure(Exception):
    pass


# Each of them raises a Failure when waiting has become pointless, as after a crash.
alarms = []


def until(what, look):
    """Looks again and again, and answers the first thing seen that is true."""
    end = time.monotonic() + LIMIT
    while not (seen := look()):
        for alarm in alarms:
            alarm()
        if time.monotonic() > end:
            raise Failure(f"waited in vain for {what}")
        time.sleep(0.03)
    return seen


def until_equal(what, look, wanted):
    seen = None

    def is_equal():
        nonlocal seen
        seen = look()
        return seen == wanted

    try:
        until(what, is_equal)
    except Failure as failure:
        raise Failure(f"{failure}\n  wanted: {wanted!r}\n  seen:   {seen!r}") from None


def expect(is_so, complaint):
    if not is_so:
        raise Failure(complaint)
