// Where players write to the team: from Home, and over a match.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "client/menu/screen_frame.h"
#include "client/support/feedback_queue.h"

namespace zrv {

class Picker;
class TextField;

// What is written and not sent yet.
struct FeedbackDraft {
  std::string text;
  int kind = 0, area = 0;  // as chosen in the form
};

class ZrvFeedbackForm : public Node {
 public:
  struct Outcome {
    enum class State : std::uint8_t { sent, queued, failed };
    State state = State::failed;
    std::string message;  // what went wrong; empty: nothing, or no idea
  };
  using Submit = std::function<Task<Outcome>(Json request)>;
  struct Parts {
    const Services& services;
    ScreenFrame& frame;
    Submit submit;
    FeedbackContext context;
    ScreenFrame::Action mine;  // behind "My feedback"; unset: no such button
    FeedbackDraft& draft;      // outlives the form, which begins with it
  };

  // Fills the box, and lives as long as it.
  static ZrvFeedbackForm& build(Control& box, const Parts& parts);
  explicit ZrvFeedbackForm(Control& box, const Parts& parts);
  std::string_view type_name() const override { return "ZrvFeedbackForm"; }

  void grab_focus();

  static std::string status_label(std::string_view value);
  static std::string kind_label(std::string_view value);
  static std::string area_label(std::string_view value);
  static std::string error_text(std::string_view code);

 protected:
  void on_leave() override { tasks_.clear(); }

 private:
  void add_pickers(Control& box);
  void add_text(Control& box);
  void count();
  void keep_draft();
  Task<> send_now();
  void tell(std::string message, bool good);

  const Parts parts_;
  Picker* kind_ = nullptr;
  Picker* area_ = nullptr;
  TextField* text_ = nullptr;
  Label* counter_ = nullptr;
  Label* status_ = nullptr;
  Button* send_ = nullptr;
  bool busy_ = false;
  Tasks tasks_;
};

}  // namespace zrv
