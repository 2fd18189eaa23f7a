// Asks before somebody is reported or blocked, and says what became of it. It names only people whom the
// player has just met, and however often he tries again, he reports once.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/names.h"
#include "base/signal.h"
#include "base/table.h"
#include "base/task.h"
#include "client/services.h"
#include "engine/ui/button.h"
#include "engine/ui/containers.h"

namespace zrv {

enum class SafetyAction : std::uint8_t { report, block };
constexpr std::array<std::string_view, 2> names_of(SafetyAction) {
  return {"report", "block"};
}
enum class SafetyOutcome : std::uint8_t { acknowledged, retryable, uncertain, rejected };

// Whom the player has met: the people of a match, or of his room.
enum class ReportReason : std::uint8_t { cheating, harassment, inappropriate_content };
constexpr std::array<std::string_view, 3> names_of(ReportReason) {
  return {"cheating", "harassment", "inappropriate_content"};
}

struct SafetyContext {
  enum class Kind : std::uint8_t { match, room };
  struct Person {
    std::string player_id;
    bool human = true;
    std::string public_label;
  };
  Kind kind = Kind::match;
  std::string id;  // of the match or room
  std::int64_t captured_ms = 0;
  std::vector<Person> roster;
};

struct SafetyRequest {
  SafetyAction action = SafetyAction::report;
  std::string target;
  std::string match_id;   // empty for a block
  std::string reason;     // the same
  std::string reference;  // 32 hexadecimal digits, the same in every try
};

// Covers the whole canvas while it is open.
class ZrvSafetyPanel : public Control {
 public:
  static constexpr std::int64_t CONTEXT_MAX_MS = 120000;
  static constexpr std::int64_t REQUEST_MAX_MS = 30000;
  static constexpr std::size_t MAX_OPERATIONS = 32;
  using Submit = std::function<Task<SafetyOutcome>(SafetyRequest)>;

  explicit ZrvSafetyPanel(const Services& services);
  std::string_view type_name() const override { return "ZrvSafetyPanel"; }

  // Another player is signed in: all that was asked for belongs to the last one. An empty id: nobody.
  void configure(std::string self_id, Submit submit);
  // Closes it first. False, and without one, for people whom nobody could name.
  bool set_context(SafetyContext context);
  // False when this can't be asked for. `invoker` gets the focus back.
  bool open_for(const std::string& target, SafetyAction action, Control* invoker = nullptr,
                std::string target_label = "player");
  // What was sent already goes on.
  void close_panel();
  bool is_open() const { return shown_ != nullptr; }

  Signal<bool> interaction_lock_changed;

 protected:
  void on_frame(double) override;

 private:
  enum class State : std::uint8_t {
    confirm,
    pending,
    acknowledged,
    retryable,
    uncertain,
    rejected,
    unavailable,
    expired
  };
  struct Operation {
    SafetyRequest request;
    std::string label;
    State state = State::confirm;
    ReportReason reason = ReportReason::cheating;
    bool running = false;
    bool attempted = false;
    std::int64_t started_ms = 0;
  };

  bool fresh() const;
  bool can_send(const Operation& operation) const;
  std::string_view status_text(const Operation& operation) const;
  void build();
  void fit();
  void render();
  void confirm();
  Task<> send(std::string key, int generation);

  const Services services_;
  std::string self_id_;
  Submit submit_;
  std::optional<SafetyContext> context_;
  std::map<std::string, Operation, std::less<>> operations_;  // until another player is signed in
  Operation* shown_ = nullptr;
  NodeRef<Control> invoker_;
  int generation_ = 0;

  Panel& panel_;
  Label* title_ = nullptr;
  Label* detail_ = nullptr;
  Label* status_ = nullptr;
  Box* reasons_ = nullptr;
  Table<ReportReason, Button*> reason_boxes_;
  Button* confirm_ = nullptr;
  Button* cancel_ = nullptr;
  Tasks tasks_;
};

}  // namespace zrv
