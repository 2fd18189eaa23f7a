#include "engine/ui/pictures.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include <glm/common.hpp>

#include "engine/ui/ui_root.h"

namespace zrv {

ColorRect::ColorRect(std::string name, const Color& color) : Control(std::move(name)), color_(color) {}

void ColorRect::on_draw(Canvas& canvas) {
  canvas.rect({{0.0f, 0.0f}, size()}, color_);
  Control::on_draw(canvas);
}

Picture::Picture(std::string name, TexturePtr texture, Fit fit)
    : Control(std::move(name)), texture_(std::move(texture)), fit_(fit) {
  filter = Filter::ignore;
}

void Picture::set_texture(TexturePtr texture) {
  if (texture == texture_) return;
  texture_ = std::move(texture);
  queue_redraw();
}

void Picture::set_region(const Rect& region) {
  region_ = region;
  queue_redraw();
}

void Picture::set_tint(const Color& tint) {
  if (tint == tint_) return;
  tint_ = tint;
  queue_redraw();
}

void Picture::on_draw(Canvas& canvas) {
  const Vec2f whole = texture_ ? region_.size * Vec2f(texture_->width(), texture_->height()) : Vec2f(0.0f);
  if (whole.x > 0.0f && whole.y > 0.0f) {
    Rect area{{0.0f, 0.0f}, size()}, region = region_;
    const Vec2f scales = size() / whole;
    if (fit_ == Fit::whole) {
      area.size = whole * std::min(scales.x, scales.y);
      area.at = (size() - area.size) * 0.5f;
    } else if (fit_ == Fit::cover) {
      region.size *= scales / std::max(scales.x, scales.y);
      region.at += (region_.size - region.size) * 0.5f;
    }
    canvas.picture(texture_, area, tint_, region);
  }
  Control::on_draw(canvas);
}

namespace {

// A picture that fades in from a quarter of the height around the middle to three quarters, wider than high.
TexturePtr fading_corners() {
  constexpr int SIDE = 128;
  Image image(SIDE, SIDE, 4);
  std::ranges::fill(image.pixels, std::uint8_t{255});
  for (int y = 0; y < SIDE; ++y)
    for (int x = 0; x < SIDE; ++x) {
      const Vec2f off = (Vec2f(x, y) + 0.5f) / static_cast<float>(SIDE) - 0.5f;
      const float strength = glm::smoothstep(0.25f, 0.75f, glm::length(off * Vec2f(1.25f, 1.0f)));
      image.at(x, y)[3] = static_cast<std::uint8_t>(std::lround(strength * 255.0f));
    }
  return std::make_shared<Texture>(std::move(image), Texture::Options{.mipmaps = false}, "vignette");
}

}  // namespace

Vignette::Vignette(std::string name, const Color& tint) : Picture(std::move(name), fading_corners()) {
  set_tint(tint);
}

View3D::View3D(std::string name) : Control(std::move(name)), stage_(add<Stage>("Stage", 16, 16)) {
  filter = Filter::ignore;
}

void View3D::on_layout() {
  Control::on_layout();
  if (!ui() || !stage_) return;
  const Vec2f pixels = glm::ceil(size() * ui()->pixels_a_unit());
  if (pixels.x >= 1.0f && pixels.y >= 1.0f)
    stage_->set_picture_size(static_cast<int>(pixels.x), static_cast<int>(pixels.y));
}

void View3D::on_draw(Canvas& canvas) {
  if (stage_) canvas.picture(stage_->picture(), {{0.0f, 0.0f}, size()});
  Control::on_draw(canvas);
}

}  // namespace zrv
