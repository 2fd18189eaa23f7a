// The big words in the middle: they come with a punch and are gone in less than three seconds.
#pragma once

#include <string>
#include <string_view>

#include "base/clock.h"
#include "engine/ui/control.h"

namespace zrv::ZrvHudWidgets {

class Banner : public Control {
 public:
  static constexpr float PUNCH = 1.25f;  // how much larger it begins

  explicit Banner(const Clock& clock, std::string name = "Banner");
  std::string_view type_name() const override { return "Banner"; }

  // The words are smaller than asked for where the banner has no room for them. They take the place of what
  // was there, once that could be read.
  void show_text(std::string text, const Color& color, float font_size);
  const std::string& text() const { return words_.text; }  // empty when there is nothing to say
  // Where the words stand, in the banner's own coordinates.
  Rect written() const;

 protected:
  void on_frame(double seconds) override;
  void on_draw(Canvas& canvas) override;

 private:
  struct Words {
    std::string text;
    Color color;
    float font_size = 28.0f;
  };
  void show_words(Words words);
  Font fitting_font() const;
  float age() const;  // seconds

  const Clock& clock_;
  Words words_, next_;
  std::int64_t born_ = 0;
};

}  // namespace zrv::ZrvHudWidgets
