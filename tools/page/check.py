#!/usr/bin/env python3
"""check.py FOLDER PICTURES [--mbit N] [--slower N]: plays the page in Chromium, without a display.
From the first screen through a whole practice match and the next one back Home with keys and mouse, into another map
while the line is lost for a moment; then loads the page anew, finds the settings again, and plays with fingers and a
gamepad. Fails on any error in the page's log, prints how long things took, and leaves a picture of each step."""
import argparse, os, sys, threading, time

import browser, server

words = argparse.ArgumentParser(usage=__doc__)
words.add_argument("folder")
words.add_argument("pictures")
words.add_argument("--mbit", type=float, default=0, help="speed of the connection")
words.add_argument("--slower", type=float, default=1, help="how much slower the processor is")
wish = words.parse_args()

STARTED = "self.frames && frames.length > 5"
IN_MATCH = "document.body.dataset.zrvInMatch === 'true'"
LEFT = "document.body.dataset.zrvInMatch === 'false'"
RESULT = "document.body.dataset.zrvResult"
SETTINGS = "FS.readdir('/player').filter(f => f.endsWith('.cfg')).map(f => FS.readFile('/player/' + f, { encoding: 'utf8' })).join()"
LONGEST = "Math.round(Math.max(...frames.slice({}).map(([from, to]) => to - from)))"
OF_ANOTHER_TAB = "/player/other"
WRITE_THERE = f"""IDBFS.dbs["/player"].transaction("FILE_DATA", "readwrite").objectStore("FILE_DATA")
  .put({{ timestamp: new Date(), mode: 0o100666, contents: new Uint8Array(1) }}, "{OF_ANOTHER_TAB}"), 0"""
HEARD = "Module.SDL2.audioContext.state === 'running'"
PAD_MENU = 9


def play(page):
    page.wait(STARTED)
    first = page.ask("Math.round(frames[0][1])")
    page.picture("first")
    if not page.ask("document.activeElement === canvas"):
        sys.exit("page: a screen reader would keep the keys to itself")
    since_home = page.ask("frames.length")
    page.ask(WRITE_THERE)
    page.call("Runtime.evaluate", expression="0", userGesture=True)  # as a gamepad's button does, without an event
    page.wait(HEARD, 10)
    page.press("Enter")  # Continue
    page.picture("home")
    page.press("Enter")  # Practice vs bots
    page.picture("setup")
    for _ in range(3):  # mode, map, Start
        page.press("Enter")
    began = time.time()
    page.wait(IN_MATCH)
    entered = time.time() - began
    page.click(640, 360)  # a curtain still hides the match
    page.frames(60)
    loading = page.ask(LONGEST.format(since_home))
    page.picture("match")

    since = page.ask("frames.length")
    if not page.ask("!!document.pointerLockElement"):
        sys.exit("page: a click does not take the pointer")
    page.key("KeyW", True), page.frames(40), page.key("KeyW", False)
    page.mouse("mouseMoved", 700, 360)
    page.picture("pointer")
    seconds = page.ask(f"(frames.at(-1)[1] - frames[{since}][0]) / 1000")
    rate = (page.ask("frames.length") - since) / seconds
    print(f"page: first picture after {first} ms, match {entered:.1f} s after Start; longest frame {loading} ms "
          f"before the match, {page.ask(LONGEST.format(since))} ms in it; {rate:.0f} frames a second, "
          f"{page.ask('HEAPU8.length >> 20')} MB")

    page.ask("showPage(false)")
    page.wait("!(" + HEARD + ")")
    page.ask("showPage(true)")
    page.wait("!document.pointerLockElement && " + HEARD)
    page.picture("back")
    page.press("Enter")  # Press to go on
    page.wait("document.pointerLockElement")

    page.ask("document.exitPointerLock()")
    page.wait("!document.pointerLockElement")
    page.press("Escape")  # the menu over the match
    page.picture("menu")
    page.press("Enter")  # Resume


def play_to_results(page):
    page.ask("hurry = 250")
    page.wait(RESULT)
    page.frames(20)  # the results take no press that was meant for the match
    page.ask("hurry = 0"), page.frames(2)
    page.picture("results")
    page.press("Enter")  # Practice again
    page.wait(IN_MATCH)
    if page.ask(RESULT):
        sys.exit("page: a new match shows the last one's result")
    page.frames(60)
    leave(page)
    page.picture("home")


def leave(page):
    for key in ("Escape", "ArrowRight", "Enter"):  # the menu, Leave match
        page.press(key)
    page.picture("leave")
    page.press("ArrowDown"), page.press("Enter")  # Confirm leave match
    page.wait(LEFT)


def lose_the_line(page):
    for key in ("Enter", "Enter", "ArrowRight", "Enter"):  # Practice vs bots, mode, another map
        page.press(key)
    page.picture("another-map")
    page.cut_line(True)
    page.press("Enter")  # Start
    page.wait("Object.keys(Module.parts).some(Module.partLost)")
    page.frames(3)
    page.picture("cut-off")
    page.cut_line(False)
    page.wait(IN_MATCH)
    page.frames(60)
    page.picture("went-on")
    leave(page)


def play_again(page):
    settings = page.ask(SETTINGS)
    if not settings:
        sys.exit("page: there are no settings")
    page.call("Emulation.setTouchEmulationEnabled", enabled=True, maxTouchPoints=5)
    page.ask("self.old = true")
    page.call("Page.reload")
    page.wait("!self.old && " + STARTED)
    if page.ask(SETTINGS) != settings:
        sys.exit("page: the settings are not what they were")
    if not page.ask(f"FS.analyzePath('{OF_ANOTHER_TAB}').exists"):
        sys.exit("page: what another tab has written is gone")
    page.touch("touchStart", (200, 500)), page.touch("touchEnd")
    page.wait(HEARD)
    for _ in range(4):  # Practice vs bots, mode, map, Start
        page.press("Enter")
    page.wait(IN_MATCH)
    page.frames(30)
    page.touch("touchStart", (180, 560))
    page.touch("touchMove", (180, 500))
    page.frames(20)
    page.picture("touch")
    page.touch("touchEnd")
    if page.ask("!!document.pointerLockElement"):
        sys.exit("page: a finger has taken the pointer")

    page.ask("plugPad('Xbox Wireless Controller (STANDARD GAMEPAD Vendor: 045e Product: 02fd)')")
    for way in (-0.1, -1, 0):
        page.ask(f"pad.axes[1] = {way}"), page.frames(15)
    page.picture("pad")
    page.pad_button(PAD_MENU)
    page.picture("pad-menu")


def lose_what_can_be_lost(page):
    page.ask("canvas.getContext('webgl2').getExtension('WEBGL_lose_context').loseContext()")
    page.wait("!again.hidden")
    page.picture("lost")
    page.call("Network.setBlockedURLs", urls=["*.wasm"])
    page.ask("again.click()")
    page.wait("!self.frames?.length && self.words?.textContent")
    page.picture("waiting")
    page.call("Network.setBlockedURLs", urls=[])
    page.faults.clear()  # the browser has told of it
    page.wait(STARTED)


os.makedirs(wish.pictures, exist_ok=True)
here = server.serve(wish.folder)
threading.Thread(target=here.serve_forever, daemon=True).start()
tab = browser.Page(f"http://localhost:{here.server_port}/", wish.pictures, wish.mbit, wish.slower)
try:
    play(tab)
    play_to_results(tab)
    lose_the_line(tab)
    play_again(tab)
    lose_what_can_be_lost(tab)
finally:
    tab.close()
if tab.faults:
    sys.exit("page: " + "\n".join(tab.faults))
