// The whole game, played through its window's events on a clock of its own.
#pragma once

#include <filesystem>
#include <memory>
#include <utility>

#include "base/resources.h"
#include "client/play/practice_match.h"
#include "client/shell/client_app.h"

namespace zrv {

// The screen of a phone, in pixels and units alike.
struct Glass {
  int width = 844;
  int height = 390;
  int notch = 0;  // so much of its left edge
};

class PlayedGame {
 public:
  // `folder` holds what the game keeps for its player. Games that play together share a clock.
  explicit PlayedGame(std::filesystem::path folder, Window::Kind kind = Window::Kind::headless,
                      const Features& features = {}, ZrvPlatform* platform = nullptr,
                      ManualClock* shared = nullptr, const Glass& glass = {})
      : clock_(shared ? *shared : own_clock_),
        window(open_window(kind, features.mobile ? &glass : nullptr)),
        app(*window, loop, files_, Files(std::move(folder)), features, platform) {
    app.load();
    app.repeat_bots(2);
  }

  // Runs whole frames, at so many a second.
  void run(double seconds, int rate = 60) {
    for (int i = 0; i < static_cast<int>(seconds * rate + 0.5); ++i) frame(rate);
  }
  void frame(int rate = 60) {
    clock_.advance_us(1'000'000 / rate);
    loop.turn();
  }
  // Waits until the match can be seen and played. One that was chosen in the menus begins when its files are
  // read, which takes real time.
  void wait_for_match() {
    // Frames that nobody waits for would pile up before a slow device, for minutes.
    for (; !app.match(); window->finish()) loop.turn();
    for (; app.display().ui().find("Curtain"); window->finish()) frame();
  }
  // Drawing takes most of a match's time. Without it picture() still shows everything.
  void draw_match(bool drawn) { app.display().scene().find<Stage>("MatchView")->drawing = drawn; }
  Image picture() {
    auto* view = app.display().scene().find<Stage>("MatchView");
    const bool drawn = !view || std::exchange(view->drawing, true);
    app.display().draw(static_cast<double>(clock_.us()) * 1e-6);
    if (view) view->drawing = drawn;
    return window->picture();
  }

  void key(int code, bool pressed = true) { window->play({.code = code, .pressed = pressed}); }
  void tap(int code) {
    key(code);
    key(code, false);
  }
  void mouse(MouseButton button, bool pressed = true) {
    window->play(
        {.kind = InputEvent::Kind::mouse_button, .code = static_cast<int>(button), .pressed = pressed});
  }
  void turn(const Vec2f& moved) { window->play({.kind = InputEvent::Kind::mouse_motion, .relative = moved}); }
  void pad(PadButton button, bool pressed = true, int device = 0) {
    window->play({.kind = InputEvent::Kind::pad_button,
                  .device = device,
                  .code = static_cast<int>(button),
                  .pressed = pressed});
  }
  void axis(PadAxis which, float value, int device = 0) {
    window->play({.kind = InputEvent::Kind::pad_axis,
                  .device = device,
                  .code = static_cast<int>(which),
                  .value = value});
  }

  void touch(int finger, const Vec2f& at, bool pressed = true) {
    window->play({.kind = InputEvent::Kind::touch, .device = finger, .pressed = pressed, .position = at});
  }
  void drag(int finger, const Vec2f& at, const Vec2f& moved) {
    window->play({.kind = InputEvent::Kind::drag, .device = finger, .position = at, .relative = moved});
  }

  // Starts a match that runs without bots, so that nobody shoots while somebody looks.
  void start_alone(Mode mode = Mode::tdm) {
    app.start_practice({.mode = mode});
    wait_for_match();
    run(0.2);
    for (ZrvActor* actor : match().actor_list())
      if (actor->is_bot) match().remove_actor(actor->actor_id);
    match().phase = Phase::active;
  }

  ZrvMatch& match() { return app.practice()->world; }
  const ZrvActor& fighter() { return *app.practice()->fighter(); }

 private:
  static std::unique_ptr<Window> open_window(Window::Kind kind, const Glass* phone) {
    Window::Options options{.kind = kind};
    if (phone) options.width = phone->width, options.height = phone->height;
    auto window = Window::open(options);
    if (window && phone) window->notch = phone->notch;
    return window;
  }

  Resources files_ = shipped_resources();
  ManualClock own_clock_;
  ManualClock& clock_;

 public:
  std::unique_ptr<Window> window;
  MainLoop loop{clock_};
  ClientApp app;
};

}  // namespace zrv
