#include "client/support/feedback_screens.h"

#include "base/utf8.h"
#include "client/player/calls.h"
#include "client/player/fields.h"
#include "client/player/player.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "net/api_client.h"

namespace zrv {
namespace {

constexpr std::size_t LONGEST_TEXT = 160, SHORTENED_TEXT = 157;  // characters of a row

}  // namespace

void FeedbackScreens::open_feedback() {
  Box& box =
      frame_.shell("FEEDBACK",
                   "Ideas, bug reports and balance notes go straight to the team. If you're offline, it's "
                   "saved and sent later.");
  ZrvFeedbackForm& form = add_form(box, {}, [this] { tasks_.run(open_my_feedback()); });
  add_way_back();
  form.grab_focus();
}

ZrvFeedbackForm& FeedbackScreens::add_form(Control& box, FeedbackContext context, ScreenFrame::Action mine) {
  return ZrvFeedbackForm::build(
      box, {.services = services_,
            .frame = frame_,
            .submit = [this](Json request) { return submit_feedback(std::move(request)); },
            .context = std::move(context),
            .mine = std::move(mine),
            .draft = draft_});
}

Task<ZrvFeedbackForm::Outcome> FeedbackScreens::submit_feedback(Json request) {
  using State = ZrvFeedbackForm::Outcome::State;
  const std::string key = queue_.enqueue(std::move(request));
  ZrvFeedbackForm::Outcome outcome{.state = State::queued};
  const Connection delivered = queue_.delivered.connect([&](const std::string& item, const std::string&) {
    if (item == key) outcome.state = State::sent;
  });
  const Connection rejected = queue_.rejected.connect([&](const std::string& item, const std::string& code) {
    if (item == key) outcome = {State::failed, ZrvFeedbackForm::error_text(code)};
  });
  if (!player_.session && !in_match_()) co_await player_.ensure_connected();
  co_await queue_.flush();
  if (outcome.state != State::queued) co_return outcome;
  if (!queue_.saved())
    outcome.message =
        "This device is too full to save that. Keep the game open: it will be sent when you're back online.";
  else if (queue_.has(key) && queue_.last_code() == "feedback_rate_limited")
    outcome.message = "You've sent a lot of feedback recently. It's saved and will be sent later.";
  co_return outcome;
}

Task<> FeedbackScreens::open_my_feedback() {
  const ZrvTextCatalog& texts = services_.texts;
  if (!player_.session) {
    const bool connected = co_await economy_.connecting_screen("MY FEEDBACK");
    if (!connected) co_return;
  }
  const std::size_t waiting = queue_.items().size();
  Box& box = frame_.shell(
      "MY FEEDBACK", waiting > 0
                         ? texts.message("{count} waiting to send from this phone.", {{"count", waiting}})
                         : texts.message("Everything you've sent and where it stands."));
  economy_.end_with_sign_out(box);
  add_way_back("feedback");
  for (const ZrvFeedbackQueue::Item& item : queue_.items()) feedback_row(box, "queued", item.body);
  auto& loading = box.add<Label>("MyFeedbackLoading", texts.message("Loading…"));
  loading.set_wrap(Wrap::words);
  const FlowGuard guard = frame_.guard({.controls = {NodeRef<Control>(loading)}, .player = true});
  Task<ApiResponse> asking = player_.api.send_request(make_request(calls::my_feedback, Json::object()));
  const ApiResponse answer = co_await std::move(asking);
  if (!guard.still_valid()) co_return;
  if (!answer.ok) co_return loading.set_text(economy_.api_error_text(answer.code));
  const Json& items = field(answer.body, "items");
  loading.set_text(texts.message("Nothing sent yet."));
  loading.show(items.empty());
  for (const Json& item : items) feedback_row(box, text_of(item, "status"), item);
}

void FeedbackScreens::feedback_row(Control& box, std::string_view status, const Json& item) {
  const ZrvTextCatalog& texts = services_.texts;
  std::string row = texts.message(ZrvFeedbackForm::status_label(status)) + " · " +
                    texts.message(ZrvFeedbackForm::kind_label(text_of(item, "kind")));
  if (const std::string area = text_of(item, "area"); !area.empty())
    row += " · " + texts.message(ZrvFeedbackForm::area_label(area));
  const std::string text = text_of(item, "text");
  const bool fits = count_characters(text) <= LONGEST_TEXT;
  row += "\n" + (fits ? text : std::string(first_characters(text, SHORTENED_TEXT)) + "…");
  if (const std::string reply = text_of(item, "public_reply"); !reply.empty())
    row += "\n" + texts.message("Team reply: {reply}", {{"reply", reply}});
  auto& label = box.add<Label>("FeedbackRow", row);
  label.set_wrap(Wrap::words);
  label.tags.set("feedback_row");
}

}  // namespace zrv
