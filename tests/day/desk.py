"""What a user sits down at: an empty home folder, an X server with a window manager, and a web server."""
import contextlib
import ctypes
import os
import signal
import socket
import subprocess
from pathlib import Path

import dbus

import waiting
from waiting import Failure, expect, until

HERE = Path(__file__).resolve().parent
SCREEN = 1280, 800
PR_SET_PDEATHSIG, PR_SET_CHILD_SUBREAPER = 1, 36
prctl = ctypes.CDLL(None).prctl

# A bus that starts no services by itself, so that every process is one of ours.
BUS = """<busconfig>
  <listen>unix:path={folder}/bus</listen>
  <policy context="default"><allow own="*"/><allow send_destination="*"/><allow receive_sender="*"/></policy>
  <limit name="auth_timeout">300000</limit>
</busconfig>
"""

# It binds no button of the mouse: it would hold a click back, and let later keys overtake it.
WINDOW_MANAGER = """<openbox_config xmlns="http://openbox.org/3.4/rc">
  <keyboard><keybind key="A-F4"><action name="Close"/></keybind></keyboard>
  <mouse/>
</openbox_config>
"""

WEB_SERVER = """ServerName localhost
ServerRoot /usr/lib/apache2/modules
LoadModule mpm_event_module mod_mpm_event.so
LoadModule authz_core_module mod_authz_core.so
User #65534
Group #65534
DefaultRuntimeDir {folder}
PidFile {folder}/web.pid
ErrorLog /dev/stderr
CustomLog {folder}/requests "%s %m %U%q"
DocumentRoot {folder}/www
Listen 127.0.0.1:{port}
"""


class Process:
    """A program with its console. It has a process group of its own, and dies with the test."""

    def __init__(self, command, console, environment, **options):
        self.name = Path(command[0]).name
        self.is_ours = self.name.startswith("yox")
        self.console = console
        self.may_end = False
        with console.open("w") as file:
            self.popen = subprocess.Popen(
                command, env=environment, cwd=environment["HOME"], stdin=subprocess.DEVNULL, stdout=file,
                stderr=file, start_new_session=True,
                preexec_fn=lambda: prctl(PR_SET_PDEATHSIG, signal.SIGKILL), **options)

    def printed(self):
        return self.console.read_text(errors="replace")

    def has_ended(self):
        return self.popen.poll() is not None

    def ends_well(self, cause):
        self.may_end = True
        cause()
        until(f"the end of {self.name}", self.has_ended)
        expect(self.popen.returncode == 0, f"{self.name} ended with {self.popen.returncode}")

    def kill(self, how=signal.SIGKILL):
        self.may_end = True
        if not self.has_ended():
            os.killpg(self.popen.pid, how)
            self.popen.wait()


class Desk:
    def __init__(self, folder, programs, locale, home=None):
        self.folder, self.programs = folder, programs
        self.home, self.www = home or folder / "home", folder / "www"
        self.processes, self.ports = [], []
        for name in "home", "www", "run", "tmp", "consoles", "locales":
            (folder / name).mkdir(0o755 if name == "www" else 0o700)
        self.environment = {"LSAN_OPTIONS": f"print_suppressions=0:suppressions='{HERE}/foreign_leaks.txt'"}
        self.environment.update((name, value) for name, value in os.environ.items() if name.endswith("SAN_OPTIONS"))
        self.environment.update(
            PATH="/usr/bin:/bin", HOME=str(self.home), XDG_RUNTIME_DIR=str(folder / "run"), TMPDIR=str(folder / "tmp"),
            LANG=f"{locale}.UTF-8", LOCPATH=str(folder / "locales"), QT_LINUX_ACCESSIBILITY_ALWAYS_ON="1",
            QT_LOGGING_RULES="qt.accessibility.atspi=false")  # Qt 6.8 tells there of widgets that have gone
        waiting.alarms.append(self.check_processes)

    def open(self):
        prctl(PR_SET_CHILD_SUBREAPER, 1)
        # Few machines have both locales.
        locale = self.environment["LANG"]
        subprocess.run(["localedef", "-i", locale[:5], "-f", "UTF-8", self.folder / "locales" / locale], check=True)
        self.start_screen()
        self.start_bus()
        self.start_web_server()

    def close(self):
        for process in reversed(self.processes):
            process.kill(signal.SIGKILL if process.is_ours else signal.SIGTERM)  # the servers tidy up
        with contextlib.suppress(ChildProcessError):  # for what they have started in turn
            while True:
                os.wait()

    def start(self, *command, **options):
        console = self.folder / "consoles" / str(len(self.processes))
        self.processes.append(Process(command, console, self.environment, **options))
        return self.processes[-1]

    def start_ours(self, program, *arguments):
        return self.start(self.programs / program, *arguments)

    def run(self, *command, may_fail=False):
        done = subprocess.run(command, env=self.environment, text=True, capture_output=True)
        expect(may_fail or done.returncode == 0, f"{command} has failed: {done.stderr}")
        return done.stdout

    def check_processes(self):
        for process in self.processes:
            if process.has_ended() and not process.may_end:
                raise Failure(f"{process.name} has ended with {process.popen.returncode}")

    def check_consoles(self):
        """Our programs have nothing to say there: no warning of Qt, no report of a sanitizer."""
        for process in self.processes:
            expect(not (process.is_ours and process.printed()), f"{process.name} has complained")

    def start_and_hear(self, *command):
        """For a server that writes a line to the descriptor "{}" when it is ready."""
        reading, writing = os.pipe()
        self.start(*(word.format(writing) for word in command), pass_fds=[writing])
        os.close(writing)
        with open(reading) as pipe:
            line = pipe.readline().strip()
        expect(line, f"{command[0]} did not start")
        return line

    def start_screen(self):
        number = self.start_and_hear("Xvfb", "-displayfd", "{}", "-screen", "0", "%dx%dx24" % SCREEN, "-dpi", "96",
                                     "-noreset", "-nolisten", "tcp", "-r", "-fbdir", str(self.folder))
        self.environment["DISPLAY"] = f":{number}"
        settings, ready = self.write("openbox.xml", WINDOW_MANAGER), self.folder / "managed"
        self.start("openbox", "--sm-disable", "--config-file", settings, "--startup", f"touch {ready}")
        until("the window manager", ready.exists)

    def start_bus(self):
        address = self.start_and_hear("dbus-daemon", "--nofork", "--print-address={}",
                                      f"--config-file={self.write('bus.xml', BUS)}")
        self.environment["DBUS_SESSION_BUS_ADDRESS"] = address
        self.start("env", "GSETTINGS_BACKEND=memory", "/usr/libexec/at-spi-bus-launcher", "--launch-immediately")
        session = self.session = dbus.bus.BusConnection(address)
        until("the accessibility bus", lambda: session.name_has_owner("org.a11y.Bus"))
        self.accessibility = session.call_blocking("org.a11y.Bus", "/org/a11y/bus", "org.a11y.Bus", "GetAddress", "", ())

    def start_web_server(self):
        port = self.reserve_port()
        self.start("/usr/sbin/apache2", "-X", "-f", self.write("web.conf", WEB_SERVER, port=port))
        until("the web server", (self.folder / "web.pid").exists)
        self.server = f"http://127.0.0.1:{port}"

    def reserve_port(self):
        """Nobody else is given it from now on, but a server that asks for it may listen there."""
        holder = socket.socket()
        holder.setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)
        holder.bind(("", 0))
        self.ports.append(holder)
        return holder.getsockname()[1]

    def requests(self):
        """What the web server has answered so far, as in "200 GET /path?query"."""
        return (self.folder / "requests").read_text().splitlines()

    def write(self, name, template, **values):
        (self.folder / name).write_text(template.format(folder=self.folder, **values))
        return self.folder / name
