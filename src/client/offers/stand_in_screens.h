// Draws what the ad network and the phone's system of debug builds show: above everything, with their own
// buttons.
#pragma once

#include "client/services.h"
#include "engine/ui/button.h"
#include "engine/ui/containers.h"

namespace zrv {

class DebugAds;
class DebugPlatform;

class StandInScreens : public Control {
 public:
  // Both outlive it. It fills its layer.
  StandInScreens(const Services& services, DebugAds& ads, DebugPlatform& platform);

 protected:
  void on_ready() override;

 private:
  void draw();
  Control& open(const char* name, std::string_view title, std::string_view text);
  Button& add_button(Control& box, std::string_view text, std::function<void()> act);
  void show_form();
  void show_ad(bool rewarded);
  void show_sheet();

  const Services services_;
  DebugAds& ads_;
  DebugPlatform& platform_;
  NodeRef<Control> shade_;
};

}  // namespace zrv
