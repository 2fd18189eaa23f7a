// "FEEDBACK" and "MY FEEDBACK", and what becomes of a text that is sent from anywhere in the game.
#pragma once

#include "client/shop/economy.h"
#include "client/support/feedback_form.h"

namespace zrv {

class FeedbackScreens : MenuScreen {
 public:
  // All of it outlives the screens. `in_match`: nobody is connected then, as that could disturb it.
  FeedbackScreens(const ScreenKit& kit, Economy& economy, ZrvFeedbackQueue& queue,
                  std::function<bool()> in_match)
      : MenuScreen(kit), economy_(economy), queue_(queue), in_match_(std::move(in_match)) {}

  void open_feedback();
  // For any page. All forms go on with the same text, so that Back costs nobody what he has written.
  ZrvFeedbackForm& add_form(Control& box, FeedbackContext context, ScreenFrame::Action mine = {});

 private:
  Task<ZrvFeedbackForm::Outcome> submit_feedback(Json request);
  Task<> open_my_feedback();
  void feedback_row(Control& box, std::string_view status, const Json& item);

  Economy& economy_;
  ZrvFeedbackQueue& queue_;
  const std::function<bool()> in_match_;
  FeedbackDraft draft_;
  Tasks tasks_;
};

}  // namespace zrv
