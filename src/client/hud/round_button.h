// The round buttons over the match: an icon on dark glass, with a word below it.
#pragma once

#include <string>
#include <string_view>

#include "base/clock.h"
#include "client/menu/colors.h"
#include "engine/ui/button.h"

namespace zrv::ZrvHudWidgets {

class RoundButton : public Button {
 public:
  // `icon` as draw_icon knows it.
  RoundButton(const Clock& clock, std::string name, std::string icon);
  std::string_view type_name() const override { return "RoundButton"; }

  void set_icon(std::string_view icon);
  void set_caption(std::string caption);
  const std::string& caption() const { return caption_; }
  void set_accent(const Color& accent);
  // A ring that fills up, clockwise from the top. Below 0: none.
  void set_progress(float progress);
  // The rim glows: press me.
  void set_ready_glow(bool glow);

  // The height that a caption takes below the ring, for buttons taller than wide; else it is written inside.
  static constexpr float caption_line(float text_scale) { return (CAPTION + 4.0f) * text_scale; }

 protected:
  void on_frame(double seconds) override;
  void on_draw(Canvas& canvas) override;

 private:
  static constexpr float CAPTION = 11.0f;  // at least

  bool caption_below() const { return size().y > size().x + 1.0f; }
  void draw_caption(Canvas& canvas, const Vec2f& centre, float radius, const Color& color) const;

  const Clock& clock_;
  std::string icon_;
  std::string caption_;
  Color accent_;
  float progress_ = -1.0f;
  Control& glow_;  // a drawing of its own, which only fades
};

}  // namespace zrv::ZrvHudWidgets
