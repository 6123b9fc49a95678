"""An input method that Qt's plug-in "ibus" finds on the session's bus. What is typed is underlined until Enter."""
import ctypes
import time

import dbus.service
from dbus.mainloop.glib import DBusGMainLoop

NAME, PATH = "org.freedesktop.portal.IBus", "/org/freedesktop/IBus"
PORTAL, CONTEXT = "org.freedesktop.IBus.Portal", "org.freedesktop.IBus.InputContext"
RELEASED, RETURN = 1 << 30, 0xFF0D


def ibus_text(text):
    nothing = dbus.Dictionary(signature="sv")
    attributes = dbus.Struct(("IBusAttrList", nothing, dbus.Array(signature="v")), variant_level=1)
    return dbus.Struct(("IBusText", nothing, text, attributes), variant_level=1)


class InputMethod(dbus.service.Object):
    word = ""

    @dbus.service.method(PORTAL, "s", "o")
    def CreateInputContext(self, _):
        return PATH

    @dbus.service.method(CONTEXT, "uuu", "b")
    def ProcessKeyEvent(self, sign, _, state):
        """Answers whether it has used the key."""
        time.sleep(0.01)  # as real ones do: the program goes on meanwhile, unless it awaits each answer
        if state & RELEASED:
            return False
        if sign < 0x80 and chr(sign).isalnum():
            self.compose(self.word + chr(sign))
        elif not self.word:
            return False
        elif sign == RETURN:
            self.CommitText(ibus_text(self.word.upper()))
            self.compose("")
        return True

    @dbus.service.method(CONTEXT)
    def Reset(self):
        self.word = ""

    @dbus.service.method(CONTEXT)
    def FocusOut(self):
        self.word = ""

    def compose(self, word):
        self.word = word
        self.UpdatePreeditText(ibus_text(word), dbus.UInt32(len(word)), bool(word))

    @dbus.service.signal(CONTEXT, "v")
    def CommitText(self, text):
        pass

    @dbus.service.signal(CONTEXT, "vub")
    def UpdatePreeditText(self, text, caret, is_visible):
        pass


bus = dbus.SessionBus(mainloop=DBusGMainLoop())
service = InputMethod(bus, PATH)
name = dbus.service.BusName(NAME, bus)
# Straight from the library, which the D-Bus module brings along: its Python module would be one more package.
glib = ctypes.CDLL("libglib-2.0.so.0")
while True:
    glib.g_main_context_iteration(None, True)
