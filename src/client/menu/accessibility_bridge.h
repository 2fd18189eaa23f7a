// Tells the phone's screen reader what stands on the screen, and does what its user wants with it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "client/menu/menu_semantics.h"
#include "client/menu/spoken_controls.h"

namespace zrv {

class ZrvPlatform;

class ZrvAccessibilityBridge : public Node {
 public:
  static constexpr std::size_t MAX_NODES = 128, MAX_BYTES = 65536;

  // Reads `screens`, or the dialogue that lies above everything, five times a second; nothing while a match
  // is played. `platform` is null where there is none. All of it outlives the bridge.
  ZrvAccessibilityBridge(UiRoot& ui, Control& screens, ZrvPlatform* platform);

  // Whatever `scope` holds; null for nothing. False when it was refused: by the rules of ZrvMenuSemantics, as
  // too long, or by the platform.
  bool publish(Control* scope, std::string_view screen);
  // The reader goes on from there, as soon as the platform knows the control.
  void request_focus(Control& control) { wanted_ = NodeRef<Control>(control); }

 protected:
  void on_frame(double seconds) override;

 private:
  bool hand_over(const std::string& payload);
  void move_focus();
  void on_native_action(const std::string& id, const std::string& action, const std::string& value,
                        int epoch);
  void scroll(const std::string& way);

  UiRoot& ui_;
  Control& screens_;
  ZrvPlatform* const platform_;
  ZrvMenuSemantics semantics_;
  NodeRef<Control> scope_;
  std::vector<SpokenControl> published_;
  NodeRef<Control> wanted_;
  int epoch_ = 0;          // counts the screens, so that no action meets another one than it was meant for
  std::string signature_;  // of that screen
  std::string last_payload_;
  double until_next_ = 0.0;
};

}  // namespace zrv
