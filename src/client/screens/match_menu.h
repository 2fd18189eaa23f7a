// Lies over a match: what the hands can do, who plays, how things are set, and the way out. Whoever opens it
// stops a match against bots meanwhile; others go on.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "client/hud/practice_flow.h"
#include "client/menu/navigator.h"
#include "client/menu/screen_frame.h"
#include "client/played/played_match.h"
#include "engine/ui/button.h"

namespace zrv {

class FeedbackScreens;
class SafetyActions;
class ZrvCoverRun;
class ZrvInputRouter;
class ZrvPresentationPreferences;

class MatchMenu : public Button {
 public:
  struct Parts {
    ScreenFrame& frame;
    const Navigator& navigator;
    ZrvInputRouter& router;
    ZrvPresentationPreferences& presentation;
    const PlayedMatch& played;
    ZrvCoverRun& cover_run;
    ScreenFrame::Action resume;  // removes the menu
    ZrvPracticeFlow& lesson;
    ZrvMatch* practice = nullptr;  // null online
    SafetyActions& safety;
    FeedbackScreens& feedback;
    bool* arsenal = nullptr;  // whether its list is open; null for those who have none
  };
  // All of it outlives the menu.
  MatchMenu(const Services& services, const Parts& parts);
  std::string_view type_name() const override { return "MatchMenu"; }

 protected:
  void on_ready() override;

 private:
  // Makes everything anew, and gives the focus to the button of that name.
  void populate(std::string focus);
  void fit();
  void fit_footer(const Vec2f& room);
  void fit_heading(const Vec2f& room);
  VBox& add_list(Control& box, const char* name, std::string_view title);
  void add_leave_review(Control& box);
  void ask_to_leave(std::string_view screen);
  bool asks() const { return !leaves_for_.empty(); }
  void add_feedback(Control& box);
  void add_main(Control& box);
  void add_practice_help(Control& list);
  void add_options(Control& list);
  void add_footer(Control& box);

  bool practice() const { return parts_.practice != nullptr; }
  std::string message(std::string_view text) const;

  const Services services_;
  const Parts parts_;
  Panel& panel_;
  NodeRef<VBox> content_;  // all of it
  NodeRef<VBox> heading_;
  NodeRef<VBox> list_;  // what scrolls
  NodeRef<Grid> footer_;
  NodeRef<Button> resume_;
  std::string_view leaves_for_;  // the screen, while he is asked whether he means it
  bool writing_ = false;         // to the team
};

// Which control does what, for what the player has in his hands, and what the mode wants of him.
std::string practice_control_instructions(const ZrvTextCatalog& texts, const ZrvInputRouter& router,
                                          Mode mode);

}  // namespace zrv
