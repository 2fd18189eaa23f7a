// Plain colours, pictures and views into worlds of their own.
#pragma once

#include <string>
#include <string_view>

#include "engine/scene/stage.h"
#include "engine/ui/control.h"

namespace zrv {

class ColorRect : public Control {
 public:
  explicit ColorRect(std::string name, const Color& color);
  std::string_view type_name() const override { return "ColorRect"; }
  const Color& color() const { return color_; }

 protected:
  void on_draw(Canvas& canvas) override;

 private:
  Color color_;
};

class Picture : public Control {
 public:
  enum class Fit : std::uint8_t {
    stretch,
    whole,  // keeps its shape, centred, with bars
    cover,  // keeps its shape, centred, cut off
  };

  explicit Picture(std::string name = {}, TexturePtr texture = nullptr, Fit fit = Fit::stretch);
  std::string_view type_name() const override { return "Picture"; }
  void set_texture(TexturePtr texture);
  void set_region(const Rect& region);  // in parts of the texture
  void set_tint(const Color& tint);

 protected:
  void on_draw(Canvas& canvas) override;

 private:
  TexturePtr texture_;
  Rect region_{{0.0f, 0.0f}, {1.0f, 1.0f}};
  Color tint_;
  Fit fit_;
};

// Clear in the middle, coloured towards the corners. Its strength is its `opacity`.
class Vignette : public Picture {
 public:
  explicit Vignette(std::string name, const Color& tint);
  std::string_view type_name() const override { return "Vignette"; }
};

// Shows a world of its own, which is drawn as large as the control is in pixels. Fill stage() with what is to
// be seen. Lay out before the stages are drawn, or it is stretched for a frame.
class View3D : public Control {
 public:
  explicit View3D(std::string name = {});
  std::string_view type_name() const override { return "View3D"; }
  // To empty it, drop the stage's children: the stage itself is a child of the view.
  Stage& stage() { return *stage_; }

 protected:
  void on_layout() override;
  void on_draw(Canvas& canvas) override;

 private:
  NodeRef<Stage> stage_;
};

}  // namespace zrv
