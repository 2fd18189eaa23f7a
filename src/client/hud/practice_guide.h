// The card that teaches a beginner the next step, in the words of the device in his hands.
#pragma once

#include <string>
#include <string_view>

#include "client/hud/layout/layout_input.h"
#include "client/hud/practice_flow.h"
#include "engine/ui/button.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"

namespace zrv {

class ZrvInputRouter;
class ZrvTextCatalog;

struct PracticeTexts {
  std::string progress;
  std::string instruction;
  std::string help;  // how to get it
};
PracticeTexts practice_texts(const PracticeState& state, const ZrvInputRouter& router,
                             const ZrvTextCatalog& texts);

class ZrvPracticeGuide : public Panel {
 public:
  explicit ZrvPracticeGuide(const ZrvTextCatalog& texts);
  std::string_view type_name() const override { return "ZrvPracticeGuide"; }

  Signal<> help_requested;
  Signal<> skip_requested;

  void bind(const PracticeTexts& texts);
  const std::string& instruction() const { return instruction_->text(); }
  // Takes that form, and answers how large it is then: at least as wide as wanted.
  Vec2f fit(const LayoutMeasure::Card& card);

 private:
  VBox& column_;
  Label* progress_ = nullptr;
  Grid* lines_ = nullptr;
  HBox* buttons_ = nullptr;
  Label* instruction_ = nullptr;
  Button* help_ = nullptr;
  Button* skip_ = nullptr;
};

}  // namespace zrv
