// The window with its OpenGL ES 3.0 context, and the services of the device it stands on.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/input/events.h"
#include "engine/input/input_state.h"
#include "engine/resources/image.h"

namespace zrv {

// Pixels, origin at the top left.
struct PixelRect {
  int x = 0;
  int y = 0;
  int width = 0;
  int height = 0;
};

class Window {
 public:
  enum class Kind {
    shown,
    offscreen,  // draws into a picture; needs no display
    headless,   // no drawing at all
  };
  struct Options {
    Kind kind = Kind::shown;
    int width = 1280;
    int height = 720;
  };

  // Null when the system gives no window or no OpenGL ES 3.0; the log says why.
  static std::unique_ptr<Window> open(const Options& options);
  virtual ~Window() = default;

  Kind kind() const { return kind_; }
  bool draws() const { return kind_ != Kind::headless; }

  // What has happened since the last call, in order. `input` is up to date with it.
  struct News {
    std::vector<InputEvent> events;
    std::vector<WindowNotice> notices;
  };
  virtual News poll() = 0;
  const InputState& input() const { return input_; }
  // Plays an event in the player's place: the next poll() of a window that nobody sees brings it. A gamepad
  // is connected by its first event.
  void play(const InputEvent& event) { played_.events.push_back(event); }
  void play(WindowNotice notice) { played_.notices.push_back(notice); }
  // What the positions of events are measured in. The interface that fills the window sets it.
  float pixels_a_unit = 1.0f;

  // Shows what has been drawn into framebuffer 0.
  virtual void present() = 0;
  // How many frames a second are enough where present() doesn't wait for the display; 0 where it does.
  virtual int enough_frames() const { return 0; }
  // The picture that framebuffer 0 holds now; call it before present().
  Image picture() const;
  // Waits until the device has drawn all that it was told to; for measuring.
  void finish() const;

  virtual Vec2i size() const = 0;  // physical pixels
  virtual float dpi() const { return 96.0f; }
  virtual PixelRect safe_area() const { return {notch, 0, size().x - notch, size().y}; }
  int notch = 0;  // pixels at the left edge that nobody sees, of a window that stands in for a phone
  virtual bool touchscreen() const { return false; }

  // A captured pointer is hidden and kept inside; only relative motion counts.
  virtual void capture_pointer(bool captured) { captured_ = captured; }
  bool pointer_captured() const { return captured_; }
  // Turns on text events, and on phones the screen keyboard. `field` is what the keyboard must not cover.
  virtual void type_text(bool on, const PixelRect& field = {}) = 0;

  virtual bool has_clipboard() const { return false; }
  virtual void set_clipboard(const std::string& /*text*/) {}
  virtual std::string clipboard() const { return {}; }
  // Opens "https://" addresses only; false when the system refuses.
  virtual bool open_address(const std::string& /*address*/) { return false; }
  // The languages that the player speaks, best first, as "de_AT" or "en"; empty where nobody knows.
  virtual std::vector<std::string> languages() const { return {}; }
  virtual void vibrate(int /*ms*/) {}  // where the device can

 protected:
  explicit Window(Kind kind) : kind_(kind) {}
  News take_played();
  InputState input_;
  bool captured_ = false;

 private:
  Kind kind_;
  News played_;
};

}  // namespace zrv
