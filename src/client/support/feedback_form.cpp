#include "client/support/feedback_form.h"

#include <algorithm>
#include <cctype>
#include <span>

#include "base/text.h"
#include "base/utf8.h"
#include "client/device/version.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/picker.h"
#include "engine/ui/scroll.h"
#include "engine/ui/text_field.h"

namespace zrv {
namespace {

constexpr Color GOOD = Color::hex(0xc7f464);
constexpr Color BAD = Color::hex(0xff8a65);
constexpr Color GREY{0.85f, 0.85f, 0.85f};
constexpr float CHOICE_HEIGHT = 56.0f;
constexpr float TEXT_HEIGHT = 160.0f;

struct Word {
  std::string_view value, label;
};
constexpr Word KIND_LABELS[] = {
    {"suggestion", "Suggestion"}, {"bug", "Bug report"}, {"balance", "Balance"}, {"other", "Other"}};
constexpr Word AREA_LABELS[] = {{"", "Area · not sure"}, {"gameplay", "Gameplay"}, {"maps", "Maps"},
                                {"store", "Store"},      {"controls", "Controls"}, {"community", "Community"},
                                {"site", "Website"},     {"other", "Other"}};
constexpr Word STATUS_LABELS[] = {{"new", "Received"},        {"triaged", "Seen by the team"},
                                  {"planned", "Planned"},     {"in_progress", "In progress"},
                                  {"done", "Done"},           {"declined", "Not planned"},
                                  {"duplicate", "Duplicate"}, {"queued", "Waiting to send"}};

std::string label_of(std::span<const Word> words, std::string_view value) {
  const auto found = std::ranges::find(words, value, &Word::value);
  return std::string(found == words.end() ? value : found->label);
}

std::vector<std::string> labels(std::span<const Word> words, const ZrvTextCatalog& texts) {
  std::vector<std::string> all;
  for (const Word& word : words) all.push_back(texts.message(word.label));
  return all;
}

}  // namespace

std::string ZrvFeedbackForm::kind_label(std::string_view value) {
  return label_of(KIND_LABELS, value);
}
std::string ZrvFeedbackForm::area_label(std::string_view value) {
  return label_of(AREA_LABELS, value);
}

// A status that this version doesn't know is shown in its own words.
std::string ZrvFeedbackForm::status_label(std::string_view value) {
  std::string label = label_of(STATUS_LABELS, value);
  if (label != value) return label;
  std::ranges::replace(label, '_', ' ');
  for (std::size_t i = 0; i < label.size(); ++i)
    if (i == 0 || label[i - 1] == ' ') label[i] = upper_case(label[i]);
  return label;
}

std::string ZrvFeedbackForm::error_text(std::string_view code) {
  if (code == "feedback_rate_limited" || code == "rate_limited")
    return "You've sent a lot of feedback recently. Try again in a little while.";
  if (code == "feedback_text_invalid") return "Write between 10 and 2000 characters.";
  if (code == "banned") return "This account can't send feedback right now.";
  return "Couldn't send that. Check it and try again.";
}

ZrvFeedbackForm& ZrvFeedbackForm::build(Control& box, const Parts& parts) {
  return box.add<ZrvFeedbackForm>(box, parts);
}

ZrvFeedbackForm::ZrvFeedbackForm(Control& box, const Parts& parts) : Node("FeedbackForm"), parts_(parts) {
  const ZrvTextCatalog& texts = parts.services.texts;
  add_pickers(box);
  add_text(box);
  std::string details =
      parts.services.version.stamp() + " · " + std::string(parts.services.version.platform());
  for (const auto& [key, value] : {std::pair{"mode", &parts.context.mode},
                                   {"map", &parts.context.map},
                                   {"screen", &parts.context.screen}})
    if (!value->empty()) details += std::string(" · ") + key + " " + *value;
  box.add<Label>("FeedbackAttached", texts.message("Sent with: {details}", {{"details", details}}),
                 TextTier::metadata)
      .set_wrap(Wrap::words);
  send_ = &parts.frame.button(box, "Send feedback", [this] { tasks_.run(send_now()); }, true);
  status_ = &box.add<Label>("FeedbackStatus");
  status_->set_wrap(Wrap::words);
  status_->hide();
  if (parts.mine) parts.frame.button(box, "My feedback", parts.mine);
}

void ZrvFeedbackForm::grab_focus() {
  kind_->grab_focus();
}

void ZrvFeedbackForm::add_pickers(Control& box) {
  const ZrvTextCatalog& texts = parts_.services.texts;
  const auto add = [&](const char* name, std::span<const Word> words, int chosen, const char* spoken) {
    auto& picker = box.add<Picker>(name, labels(words, texts));
    picker.choose_quietly(chosen);
    picker.hear(picker.changed, [this](int) { keep_draft(); });
    picker.track_touch_target({0.0f, CHOICE_HEIGHT});
    picker.notes.accessible_name = texts.message(spoken);
    return &picker;
  };
  kind_ = add("FeedbackKind", KIND_LABELS, parts_.draft.kind, "Feedback kind");
  area_ = add("FeedbackArea", AREA_LABELS, parts_.draft.area, "Feedback area");
}

void ZrvFeedbackForm::add_text(Control& box) {
  const ZrvTextCatalog& texts = parts_.services.texts;
  text_ = &box.add<TextArea>("FeedbackText",
                             texts.message("Tell us what to add, fix or balance. 10–2000 characters."));
  text_->track_touch_target({0.0f, TEXT_HEIGHT}, {0.0f, 144.0f});
  text_->set_limit(static_cast<int>(ZrvFeedbackQueue::MAX_TEXT));
  text_->notes.accessible_name = texts.message("Feedback text");
  text_->set_text(parts_.draft.text);
  text_->hear(text_->changed, [this](const std::string&) {
    keep_draft();
    count();
  });
  counter_ = &box.add<Label>("FeedbackCounter", "", TextTier::metadata);
  counter_->set_text_align(Align::end);
  count();
}

void ZrvFeedbackForm::count() {
  const std::size_t length = count_characters(trimmed(text_->text()));
  counter_->set_text(parts_.services.texts.message("{count}/{max}",
                                                   {{"count", length}, {"max", ZrvFeedbackQueue::MAX_TEXT}}));
  counter_->set_text_color(length > 0 && length < ZrvFeedbackQueue::MIN_TEXT ? BAD : GREY);
}

void ZrvFeedbackForm::keep_draft() {
  parts_.draft = {text_->text(), kind_->chosen(), area_->chosen()};
}

void ZrvFeedbackForm::tell(std::string message, bool good) {
  status_->set_text(std::move(message));
  status_->set_text_color(good ? GOOD : BAD);
  status_->show();
  if (auto* scroll = status_->above<Scroll>()) scroll->scroll_to(*status_);
}

// This task ends with its page. What was written is in the queue by then.
Task<> ZrvFeedbackForm::send_now() {
  const ZrvTextCatalog& texts = parts_.services.texts;
  if (busy_) co_return;
  if (!ZrvFeedbackQueue::valid_text(text_->text())) {
    co_return tell(texts.message("Write at least {min} characters (up to {max}).",
                                 {{"min", ZrvFeedbackQueue::MIN_TEXT}, {"max", ZrvFeedbackQueue::MAX_TEXT}}),
                   false);
  }
  busy_ = true;
  send_->set_disabled(true);
  tell(texts.message("Sending…"), true);
  Json request = ZrvFeedbackQueue::build_request(
      parts_.services.version, KIND_LABELS[static_cast<std::size_t>(kind_->chosen())].value,
      AREA_LABELS[static_cast<std::size_t>(area_->chosen())].value, text_->text(), parts_.context);
  const std::string sent = text_->text();
  parts_.draft = {};  // whoever leaves now finds it among those that wait
  const Outcome outcome = co_await parts_.submit(std::move(request));
  busy_ = false;
  send_->set_disabled(false);
  const bool taken = outcome.state != Outcome::State::failed;
  const char* usual = outcome.state == Outcome::State::sent ? "Sent. Thanks — the team reads every one."
                      : taken ? "Saved on this phone. It will be sent automatically when you're back online."
                              : "Couldn't send that. Try again.";
  tell(texts.message(outcome.message.empty() ? usual : outcome.message), taken && outcome.message.empty());
  // He may have gone on writing.
  if (!taken || text_->text() != sent) co_return keep_draft();
  text_->set_text("");  // or he would send it twice
  parts_.draft = {};
  count();
}

}  // namespace zrv
