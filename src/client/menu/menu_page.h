// One menu screen: its parts, and where they stand in the device's safe area.
#pragma once

#include <string>
#include <string_view>

#include "engine/resources/texture.h"
#include "engine/ui/containers.h"
#include "engine/ui/scroll.h"

namespace zrv {

class Assets;
class Label;
class Picture;
class ZrvVersion;

class MenuPage : public Control {
 public:
  MenuPage(Assets& assets, const ZrvVersion& version, std::string title, std::string subtitle);
  std::string_view type_name() const override { return "MenuPage"; }

  Box& content() { return *content_; }
  Label& title() { return *title_; }
  Label& description() { return *description_; }
  // Stands below the content, as high as it needs to be, or at the content's end where there is no room for
  // both. Made when it is first asked for.
  Control& footer();
  // For screens that leave room for the people in the street; behind all others it is dimmed.
  void show_street();
  // Covers the street with a picture of another place, which goes with the page; over the last one it takes
  // that many seconds to appear. Null: the street is seen again.
  void show_place(TexturePtr picture, double seconds);
  // Small screens do without the brand.
  void fit();

 protected:
  void on_layout() override;
  void on_frame(double seconds) override;

 private:
  void settle_footer();
  void keep_stamp_clear();

  Control* places_;
  Control* shade_;
  Picture* fade_;
  Scroll* scroll_;
  Box* content_;
  Control* brand_;
  Label* title_;
  Label* description_;
  Control* stamp_;
  Control* footer_ = nullptr;
  bool footer_scrolls_ = false;
};

}  // namespace zrv
