"""One tab of Chromium without a display, told what to do through the browser's debugging pipe."""
import base64, json, os, pathlib, signal, subprocess, sys, tempfile, time

KEYS = {"Enter": 13, "Escape": 27, "KeyW": 87, "Tab": 9, "ArrowDown": 40, "ArrowUp": 38, "ArrowRight": 39, "Space": 32}
PROBE = pathlib.Path(__file__).with_name("probe.js").read_text()


class Page:
    def __init__(self, url, pictures, mbit=0, slower=1):
        self.pictures, self.faults, self.session = pictures, [], None
        self.is_cut = False
        self.calls, self.taken, self.done, self.rest = 0, 0, {}, b""
        self.profile = tempfile.TemporaryDirectory(ignore_cleanup_errors=True)
        theirs_in, self.out = os.pipe()
        ours_in, theirs_out = os.pipe()
        self.answers = os.fdopen(ours_in, "rb")
        # Mesa's software OpenGL, as in the other tests. It takes much memory for each frame and gives it back: the
        # feature lets the browser keep that, and draw half as many frames again.
        options = ["--headless=new", "--no-sandbox", "--disable-dev-shm-usage", "--use-gl=angle", "--use-angle=gl-egl",
                   "--ignore-gpu-blocklist", "--enable-features=PartitionAllocLargeEmptySlotSpanRing",
                   "--remote-debugging-pipe", "--window-size=1280,720",
                   "--user-data-dir=" + self.profile.name, "about:blank"]
        # The browser reads the handle 3 and writes to 4.
        start = ["bash", "-c", f'exec chromium "$@" 3<&{theirs_in} 4>&{theirs_out}', "-", *options]
        self.browser = subprocess.Popen(start, pass_fds=(theirs_in, theirs_out), start_new_session=True,
                                        stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)
        os.close(theirs_in), os.close(theirs_out)
        target = self.call("Target.createTarget", url="about:blank")["targetId"]
        self.session = self.call("Target.attachToTarget", targetId=target, flatten=True)["sessionId"]
        for domain in ("Page", "Runtime", "Log", "Network"):
            self.call(domain + ".enable")
        self.speed = mbit * 1e6 / 8 or -1  # none: as fast as it gets
        self.cut_line(False)
        if slower > 1:
            self.call("Emulation.setCPUThrottlingRate", rate=slower)
        self.call("Page.addScriptToEvaluateOnNewDocument", source=PROBE)
        self.resize(1280, 720)
        self.call("Page.navigate", url=url)

    def close(self):
        os.killpg(self.browser.pid, signal.SIGKILL)
        self.browser.wait()
        self.profile.cleanup()

    def call(self, method, **values):
        self.calls += 1
        own = self.calls
        request = {"id": own, "method": method, "params": values}
        if self.session:
            request["sessionId"] = self.session
        os.write(self.out, json.dumps(request).encode() + b"\0")
        while own not in self.done:
            news = self.read()
            if "id" in news:
                self.done[news["id"]] = news
            else:
                self.take_notice(news["method"], news["params"])  # which may call, too
        answer = self.done.pop(own)
        if "navigated" in answer.get("error", {}).get("message", ""):
            return self.call(method, **values)  # the page was just leaving: ask the next one
        if "error" in answer:
            sys.exit(f"page: {method}: {answer['error']['message']}")
        return answer["result"]

    def read(self):
        while b"\0" not in self.rest:
            more = self.answers.read1(1 << 20)
            if not more:
                sys.exit("page: the browser has ended")
            self.rest += more
        text, _, self.rest = self.rest.partition(b"\0")
        return json.loads(text)

    def take_notice(self, kind, news):
        if self.is_cut and kind in ("Runtime.consoleAPICalled", "Log.entryAdded"):
            return
        if kind == "Runtime.exceptionThrown":
            details = news["exceptionDetails"]
            self.faults.append(details.get("exception", {}).get("description") or details["text"])
        elif kind == "Runtime.consoleAPICalled" and news["type"] in ("warning", "error"):  # the game's error log
            self.faults.append(" ".join(str(word.get("value")) for word in news["args"]))
        elif kind == "Log.entryAdded" and (news["entry"]["level"] == "error" or news["entry"]["source"] == "rendering"):
            self.faults.append(news["entry"]["text"] + " " + news["entry"].get("url", ""))
        elif kind == "Page.javascriptDialogOpening":  # leave the match?
            self.call("Page.handleJavaScriptDialog", accept=True)

    def ask(self, expression):
        return self.call("Runtime.evaluate", expression=expression, returnByValue=True)["result"].get("value")

    def wait(self, expression, seconds=600):
        end, look = time.time() + seconds, time.time() + 10
        while not self.ask(expression):
            if time.time() > look:  # without a display, drawing has been seen to stop until somebody looks
                self.call("Page.captureScreenshot")
                look = time.time() + 10
            if self.faults or time.time() > end:
                self.picture("failed")
                sys.exit("page: waited for " + expression + "\n" + "\n".join(self.faults))
            time.sleep(0.05)

    # What the page says of its line is no fault while that is cut.
    def cut_line(self, cut):
        self.call("Network.emulateNetworkConditions", offline=cut, latency=20 if self.speed > 0 else 0,
                  downloadThroughput=self.speed, uploadThroughput=self.speed)
        self.is_cut = cut

    def frames(self, count):
        self.wait(f"frames.length >= {self.ask('frames.length') + count}")

    def resize(self, width, height):
        self.call("Emulation.setDeviceMetricsOverride", width=width, height=height, deviceScaleFactor=1, mobile=False)

    def key(self, code, down):
        self.call("Input.dispatchKeyEvent", type="rawKeyDown" if down else "keyUp", code=code,
                  key=code.replace("Key", ""), windowsVirtualKeyCode=KEYS[code])

    def press(self, code):
        self.key(code, True), self.frames(2), self.key(code, False), self.frames(3)

    def mouse(self, kind, x, y, **values):
        self.call("Input.dispatchMouseEvent", type=kind, x=x, y=y, **values), self.frames(2)

    def click(self, x, y):
        self.mouse("mouseMoved", x, y)  # as real ones do
        for kind in ("mousePressed", "mouseReleased"):
            self.mouse(kind, x, y, button="left", clickCount=1)

    def touch(self, kind, *points):
        self.call("Input.dispatchTouchEvent", type=kind, touchPoints=[{"x": x, "y": y} for x, y in points])
        self.frames(2)

    def pad_button(self, number):
        for value in (1, 0):
            self.ask(f"Object.assign(pad.buttons[{number}], {{ pressed: {value} > 0, value: {value} }})"), self.frames(3)

    def picture(self, name):
        self.taken += 1
        with open(os.path.join(self.pictures, f"{self.taken:02}-{name}.png"), "wb") as file:
            file.write(base64.b64decode(self.call("Page.captureScreenshot")["data"]))
