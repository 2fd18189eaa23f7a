// Values on a track: one to be set, one to be read.
#pragma once

#include <string>
#include <string_view>

#include "engine/ui/control.h"

namespace zrv {

class Slider : public Control {
 public:
  struct Range {
    double low = 0.0;
    double high = 100.0;
    double step = 1.0;  // 0: any value
  };

  explicit Slider(std::string name, const Range& range);
  std::string_view type_name() const override { return "Slider"; }

  const Range& range() const { return range_; }

  // Values are clamped, and snapped to the steps.
  double value() const { return value_; }
  void set_value(double value);
  void set_value_quietly(double value);  // `changed` is not emitted
  Signal<double> changed;

  bool editable() const { return editable_; }
  void set_editable(bool editable);
  bool accepts_focus() const override { return editable_ && Control::accepts_focus(); }

 protected:
  std::string_view kind() const override { return "Slider"; }
  float content_width() const override { return 48.0f; }
  float content_height(float) const override { return 48.0f; }
  void on_draw(Canvas& canvas) override;
  bool on_pointer(const PointerEvent& event) override;
  bool on_key(const InputEvent& event) override;

 private:
  double snapped(double value) const;

  Range range_;
  double value_;
  bool editable_ = true;
  int holder_ = PointerEvent::NOBODY;  // the pointer that moves it
  bool following_ = false;
  float start_ = 0.0f;  // where that pointer went down
};

// A bar from 0 to 100, without a text.
class ProgressBar : public Control {
 public:
  explicit ProgressBar(std::string name = {});
  std::string_view type_name() const override { return "ProgressBar"; }
  float value() const { return value_; }
  void set_value(float value);

 protected:
  std::string_view kind() const override { return "ProgressBar"; }
  float content_height(float) const override { return 3.0f; }
  void on_draw(Canvas& canvas) override;

 private:
  float value_ = 0.0f;
};

}  // namespace zrv
