#include "client/support/safety_panel.h"

#include <algorithm>

#include "base/clock.h"
#include "base/hash.h"
#include "base/random.h"
#include "base/text.h"
#include "base/utf8.h"
#include "client/menu/fitting_grid.h"
#include "client/menu/screen_frame.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr Color SHADE{0.0f, 0.0f, 0.0f, 0.65f};
constexpr std::size_t MAX_PEOPLE = 8, MAX_LABEL = 64;
constexpr Table<ReportReason, std::string_view> REASON_TEXTS{
    {"Cheating", "Harassment", "Inappropriate content"}};

bool is_lower_uuid(std::string_view id) {
  return is_uuid(id) && std::ranges::none_of(id, [](char c) { return c >= 'A' && c <= 'Z'; });
}

std::string make_reference() {
  std::array<std::uint8_t, 16> bytes{};
  secure_bytes(bytes);
  return hex(bytes);
}

bool sound(const SafetyContext& context, const std::string& self) {
  if (!is_lower_uuid(context.id) || context.roster.empty() || context.roster.size() > MAX_PEOPLE)
    return false;
  std::vector<std::string> ids;
  bool has_self = false;
  for (const auto& person : context.roster) {
    if (!is_lower_uuid(person.player_id)) return false;
    has_self |= person.human && person.player_id == self;
    ids.push_back(person.player_id);
  }
  std::ranges::sort(ids);
  return has_self && std::adjacent_find(ids.begin(), ids.end()) == ids.end();
}

}  // namespace

ZrvSafetyPanel::ZrvSafetyPanel(const Services& services)
    : Control("SafetyShield"), services_(services), panel_(add<Panel>("SafetyPanel")) {
  modal = true;
  paint = [this](Canvas& canvas) { canvas.rect({{0.0f, 0.0f}, size()}, SHADE); };
  fill_parent();
  hide();
  build();
  hear(resized, [this] { fit(); });
}

void ZrvSafetyPanel::build() {
  const ZrvTextCatalog& texts = services_.texts;
  auto& layout = panel_.add<VBox>("Layout");
  auto& content = layout.add<Scroll>("Content");
  content.expand_y();
  auto& text = content.add<VBox>("Text");
  const auto line = [&](const char* name, TextTier tier) {
    auto& label = text.add<Label>(name, "", tier);
    label.set_wrap(Wrap::words);
    return &label;
  };
  title_ = line("Title", TextTier::section);
  detail_ = line("Detail", TextTier::body);
  reasons_ = &text.add<VBox>("Reason");
  for (std::size_t i = 0; i < reason_boxes_.size(); ++i) {
    auto& box = reasons_->add<Button>("Reason" + std::to_string(i), texts.message(REASON_TEXTS.at(i)),
                                      Button::Form::check);
    box.set_group("safety_reason");
    box.set_wrap(Wrap::words);
    box.track_touch_target();
    reason_boxes_.at(i) = &box;
  }
  reason_boxes_[ReportReason::cheating]->set_on_quietly(true);
  status_ = line("Status", TextTier::body);
  auto& actions = layout.add<FittingGrid>("Actions", 150.0f, 2);
  const auto button = [&](const char* name, std::function<void()> press) {
    auto& made = actions.add<Button>(name);
    made.set_wrap(Wrap::words);
    made.expand_x();
    made.track_touch_target();
    made.hear(made.pressed, std::move(press));
    return &made;
  };
  cancel_ = &mark_way_back(*button("Cancel", [this] { close_panel(); }));
  confirm_ = button("Confirm", [this] { confirm(); });
}

void ZrvSafetyPanel::fit() {
  if (!ui()) return;
  constexpr Vec2f MOST{640.0f, 620.0f};
  constexpr float EDGES = 32.0f;
  const Rect area = ui()->safe_area();
  const Vec2f size = glm::min(MOST, area.size - EDGES);
  panel_.set_rect({area.centre() - size * 0.5f, size});
}

// --- Whom it is about

void ZrvSafetyPanel::configure(std::string self_id, Submit submit) {
  close_panel();
  ++generation_;
  context_.reset();
  operations_.clear();
  self_id_ = is_lower_uuid(self_id) ? std::move(self_id) : "";
  submit_ = std::move(submit);
}

bool ZrvSafetyPanel::fresh() const {
  if (!context_ || self_id_.empty()) return false;
  const std::int64_t age = services_.clock.ms() - context_->captured_ms;
  return age >= 0 && age <= CONTEXT_MAX_MS;
}

bool ZrvSafetyPanel::set_context(SafetyContext context) {
  close_panel();
  context_.reset();
  if (self_id_.empty() || !sound(context, self_id_)) return false;
  context_ = std::move(context);
  if (!fresh()) context_.reset();
  return context_.has_value();
}

bool ZrvSafetyPanel::open_for(const std::string& target, SafetyAction action, Control* invoker,
                              std::string target_label) {
  const bool report = action == SafetyAction::report;
  if (!ui() || !fresh() || target == self_id_ || (report && context_->kind != SafetyContext::Kind::match))
    return false;
  const auto person = std::ranges::find(context_->roster, target, &SafetyContext::Person::player_id);
  if (person == context_->roster.end() || !person->human) return false;
  close_panel();
  const std::string match = context_->kind == SafetyContext::Kind::match ? context_->id : "";
  const std::string key = report ? "report:" + match + ":" + target : "block:" + target;
  auto found = operations_.find(key);
  if (found == operations_.end()) {
    if (operations_.size() >= MAX_OPERATIONS) return false;
    SafetyRequest request{.action = action, .target = target, .reference = make_reference()};
    if (report) request.match_id = match;
    found = operations_.emplace(key, Operation{.request = std::move(request)}).first;
  }
  Operation& operation = found->second;
  const bool named = !trimmed(target_label).empty() && count_characters(target_label) <= MAX_LABEL;
  operation.label = named ? std::move(target_label) : "player";
  if (operation.state == State::expired && !operation.running)
    operation.state = operation.attempted ? State::retryable : State::confirm;
  for (std::size_t i = 0; i < reason_boxes_.size(); ++i)
    reason_boxes_.at(i)->set_on_quietly(static_cast<ReportReason>(i) == operation.reason);
  shown_ = &operation;
  invoker_ = invoker;
  show();
  fit();
  render();
  interaction_lock_changed.emit(true);
  cancel_->grab_focus();
  return true;
}

void ZrvSafetyPanel::close_panel() {
  if (!shown_) return;
  shown_ = nullptr;
  hide();
  if (Control* invoker = invoker_.get()) invoker->grab_focus();
  invoker_ = {};
  interaction_lock_changed.emit(false);
}

// --- What it does

bool ZrvSafetyPanel::can_send(const Operation& operation) const {
  const State state = operation.state;
  return !operation.running &&
         (state == State::confirm || state == State::retryable || state == State::uncertain);
}

void ZrvSafetyPanel::confirm() {
  if (!shown_ || !can_send(*shown_)) return;
  Operation& operation = *shown_;
  if (!fresh()) {
    operation.state = State::expired;
    return render();
  }
  if (!submit_) {
    operation.state = State::unavailable;
    return render();
  }
  if (!operation.attempted && operation.request.action == SafetyAction::report) {
    const auto chosen = std::ranges::find_if(reason_boxes_, [](const Button* box) { return box->on(); });
    if (chosen != reason_boxes_.end())
      operation.reason = static_cast<ReportReason>(chosen - reason_boxes_.begin());
    operation.request.reason = text(operation.reason);
  }
  operation.attempted = operation.running = true;
  operation.state = State::pending;
  operation.started_ms = services_.clock.ms();
  render();
  const auto key =
      std::ranges::find_if(operations_, [&](const auto& entry) { return &entry.second == &operation; });
  tasks_.run(send(key->first, generation_));
}

Task<> ZrvSafetyPanel::send(std::string key, int generation) {
  const Submit submit = submit_;  // another player's may take its place meanwhile
  SafetyRequest request = operations_.find(key)->second.request;
  const SafetyOutcome outcome = co_await submit(std::move(request));
  if (generation != generation_) co_return;
  Operation& operation = operations_.find(key)->second;
  operation.running = false;
  operation.state = outcome == SafetyOutcome::acknowledged ? State::acknowledged
                    : outcome == SafetyOutcome::retryable  ? State::retryable
                    : outcome == SafetyOutcome::rejected   ? State::rejected
                                                           : State::uncertain;
  if (shown_ == &operation) render();
}

void ZrvSafetyPanel::on_frame(double) {
  if (!shown_) return;
  const State before = shown_->state;
  const std::int64_t waited = services_.clock.ms() - shown_->started_ms;
  if (before == State::pending && shown_->running && waited >= REQUEST_MAX_MS)
    shown_->state = State::uncertain;
  if (before == State::confirm && !fresh()) shown_->state = State::expired;
  if (shown_->state != before) render();
}

// --- What it says

std::string_view ZrvSafetyPanel::status_text(const Operation& operation) const {
  switch (operation.state) {
    case State::confirm:
      return "Choose Cancel to leave without sending.";
    case State::pending:
      return "Sending request. Closing does not cancel a request already sent.";
    case State::acknowledged:
      return operation.request.action == SafetyAction::report ? "Report received. Thank you."
                                                              : "Block saved for private hostrooms.";
    case State::retryable:
      return "Request not confirmed. You can retry the same request.";
    case State::unavailable:
      return "Safety service unavailable. Close and try again after reconnecting.";
    case State::rejected:
      return "Request could not be accepted. Close and refresh your player context.";
    case State::expired:
      return "Player context expired. Close and refresh your match context.";
    case State::uncertain:
      break;
  }
  return "Request may have reached the server. No acknowledgement is available yet.";
}

void ZrvSafetyPanel::render() {
  const ZrvTextCatalog& texts = services_.texts;
  const Operation& operation = *shown_;
  const bool report = operation.request.action == SafetyAction::report;
  const bool first = operation.state == State::confirm;
  title_->set_text(
      texts.message(report ? "Report {player}" : "Block {player}", {{"player", operation.label}}));
  detail_->set_text(texts.message(
      report ? "Send a report about this confirmed match participant. A report does not guarantee action."
             : "Block this human player from joining private hostrooms you own. This does not promise "
               "avoidance in "
               "public matches."));
  reasons_->show(report);
  for (std::size_t i = 0; i < reason_boxes_.size(); ++i) {
    Button& box = *reason_boxes_.at(i);
    box.set_disabled(operation.attempted);
    box.notes.disabled_reason = operation.attempted ? texts.message("A retry repeats the same request.") : "";
  }
  const std::string status = texts.message(status_text(operation));
  status_->set_text(status);
  status_->above<Scroll>()->scroll_to(first ? *title_ : *status_);  // a phone has no room for both
  confirm_->set_text(texts.message(!first ? "Retry same request" : report ? "Send report" : "Block player"));
  confirm_->set_disabled(!can_send(operation) || !fresh());
  confirm_->tooltip = confirm_->notes.disabled_reason = confirm_->disabled() ? status : "";
  cancel_->set_text(texts.message(first ? "Cancel" : "Close"));
  const bool over = confirm_->disabled() && !operation.running;
  if (confirm_->disabled() && (!ui()->focused() || (over && confirm_->has_focus()))) cancel_->grab_focus();
}

}  // namespace zrv
