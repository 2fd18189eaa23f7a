#include "engine/display.h"

#include <algorithm>

#include "engine/render/renderer.h"
#include "engine/scene/camera.h"
#include "engine/scene/stage.h"

namespace zrv {

struct Display::Gl {
  explicit Gl(const Fonts& fonts) : renderer(textures, &fonts), canvas(textures) {}

  GlTextures textures;
  Renderer renderer;
  CanvasRenderer canvas;
};

Display::Display(Window& window, const Resources& files, const Features& features)
    : window_(window),
      features_(features),
      fonts_(files),
      gl_(window.draws() ? std::make_unique<Gl>(fonts_) : nullptr),
      scene_(tree_.root().add<Node>("Scene")),
      ui_(tree_.root().add<UiRoot>(fonts_)) {
  tree_.controls = [this](const InputEvent& event, bool used_up) { return ui_.input(event, used_up); };
  ui_.serve(&window);
  fit_window();
}

Display::~Display() = default;

Renderer* Display::renderer() const {
  return gl_ ? &gl_->renderer : nullptr;
}

void Display::fit_window() {
  const PixelRect safe = window_.safe_area();
  const Device device{.pixels = window_.size(),
                      .dpi = window_.dpi(),
                      .safe_area = {Vec2f(safe.x, safe.y), Vec2f(safe.width, safe.height)},
                      .handheld = features_.mobile,
                      .touchscreen = window_.touchscreen()};
  // A page is measured in density-independent pixels, on whatever device.
  ui_.show_on(device, features_.web ? device.density() : device.pixels_a_unit());
  window_.pixels_a_unit = ui_.pixels_a_unit();
}

void Display::move_ears() {
  for (const Stage* stage : scene_.all<Stage>()) {
    if (stage->picture() || !stage->camera() || !stage->on_screen()) continue;
    const Transform eye = stage->camera()->eye();
    sound_.set_listener(eye.origin, glm::normalize(eye.basis[0]));
  }
}

// Less and less often, as looking for a speaker may stop a frame.
void Display::regain_sound(double seconds) {
  constexpr double FIRST = 3.0, LONGEST = 30.0;
  if (speaker_ && speaker_->lost()) {
    speaker_.reset();
    silent_ = 0.0;
    next_look_ = FIRST;
  }
  if (next_look_ == 0.0 || (silent_ += seconds) < next_look_) return;
  speaker_ = SoundDevice::open(sound_);
  next_look_ = speaker_ ? 0.0 : next_look_ + std::min(next_look_, LONGEST);
}

void Display::follow(MainLoop& loop) {
  if (window_.kind() == Window::Kind::shown) {
    sound_.set_clock(loop.clock());
    speaker_ = SoundDevice::open(sound_);
  }
  loop_.push_back(loop.frame.connect([this](double seconds) {
    regain_sound(seconds);
    if (!speaker_ || !speaker_->plays()) sound_.skip(seconds);
  }));
  loop_.push_back(loop.input.connect([this] { serve_events(); }));
  tree_.follow(loop);
  loop_.push_back(loop.draw.connect([this, &clock = loop.clock()] {
    draw(static_cast<double>(clock.us()) * 1e-6);
    present();
  }));
}

void Display::serve_events() {
  const Window::News news = window_.poll();
  // Events go first: they are measured in the old size, and what they press must not outlast the loss of the
  // focus.
  for (const InputEvent& event : news.events) tree_.input(event);
  for (const WindowNotice notice : news.notices) {
    if (notice == WindowNotice::resized) fit_window();
    ui_.notice(notice);
  }
}

void Display::draw(double seconds) {
  move_ears();
  ui_.layout();  // before the worlds, as it decides how large their views are
  if (!gl_) return;
  gl_->renderer.draw(tree_.root(), window_.size(), seconds);
  ui_.draw(gl_->canvas);
}

}  // namespace zrv
