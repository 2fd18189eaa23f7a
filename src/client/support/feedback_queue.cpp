#include "client/support/feedback_queue.h"

#include <algorithm>

#include "base/files.h"
#include "base/log.h"
#include "base/main_loop.h"
#include "base/random.h"
#include "base/text.h"
#include "base/utc_time.h"
#include "base/utf8.h"
#include "client/device/version.h"
#include "client/player/calls.h"
#include "client/player/fields.h"
#include "client/player/player.h"
#include "net/api_client.h"

namespace zrv {
namespace {

constexpr std::size_t MAX_PLACE = 32;  // characters of mode, map and screen

// Nothing for an entry that nobody could send.
std::optional<ZrvFeedbackQueue::Item> read_item(const Json& entry) {
  const std::string key = text_of(entry, "key");
  const Json& body = field(entry, "body");
  if (!is_uuid(key) || !body.is_object()) return std::nullopt;
  return ZrvFeedbackQueue::Item{.key = key,
                                .body = body,
                                .queued_at = text_of(entry, "queued_at"),
                                .attempts = whole_of<std::int64_t>(entry, "attempts")};
}

}  // namespace

ZrvFeedbackQueue::ZrvFeedbackQueue(MainLoop& loop, Files& files, Player& player)
    : loop_(loop), files_(files), player_(player) {
  load();
  tasks_.run(retry_for_ever());
}

bool ZrvFeedbackQueue::valid_text(std::string_view text) {
  const std::size_t length = count_characters(trimmed(text));
  return length >= MIN_TEXT && length <= MAX_TEXT;
}

Json ZrvFeedbackQueue::build_request(const ZrvVersion& version, std::string_view kind, std::string_view area,
                                     std::string_view text, const FeedbackContext& context) {
  Json body{{"kind", kind},
            {"text", trimmed(text)},
            {"platform", version.platform()},
            {"app_version", version.version()},
            {"build", version.build()}};
  if (!area.empty()) body["area"] = area;
  const auto add = [&](const char* key, std::string_view value) {
    if (!value.empty()) body["context"][key] = first_characters(value, MAX_PLACE);
  };
  add("mode", context.mode);
  add("map", context.map);
  add("screen", context.screen);
  return body;
}

// --- The file

void ZrvFeedbackQueue::load() {
  const std::optional<std::string> text = files_.read(FILE);
  if (!text) return;
  const std::optional<Json> all = parse_json(*text);
  if (!all || !all->is_array()) {
    // Somebody may still read what players have written there.
    log_error("feedback-queue.json can't be read; it is kept as feedback-queue.damaged.json");
    files_.write("feedback-queue.damaged.json", *text);
    return;
  }
  for (const Json& entry : *all)
    if (auto item = read_item(entry)) items_.push_back(std::move(*item));
}

void ZrvFeedbackQueue::save() {
  Json all = Json::array();
  for (const Item& item : items_)
    all.push_back(
        {{"key", item.key}, {"body", item.body}, {"queued_at", item.queued_at}, {"attempts", item.attempts}});
  saved_ = files_.write(FILE, to_text(all));
  if (!saved_) log_error("feedback-queue.json could not be written");
}

std::string ZrvFeedbackQueue::enqueue(Json body) {
  const auto now = static_cast<std::int64_t>(loop_.clock().unix_seconds());
  items_.push_back({.key = make_uuid(), .body = std::move(body), .queued_at = utc_text(now)});
  const std::string key = items_.back().key;
  save();
  changed.emit();
  return key;
}

bool ZrvFeedbackQueue::has(std::string_view key) const {
  return std::ranges::find(items_, key, &Item::key) != items_.end();
}

void ZrvFeedbackQueue::remove(std::string_view key) {
  std::erase_if(items_, [&](const Item& item) { return item.key == key; });
  save();
}

// --- To the backend

bool ZrvFeedbackQueue::may_send() const {
  return !player_.api.base_url().empty() && !player_.api.access_token().empty();
}

Task<> ZrvFeedbackQueue::retry_for_ever() {
  for (;;) {
    co_await loop_.wait_ms(RETRY_MS);
    if (!saved_) save();
    tasks_.run(flush());
  }
}

Task<> ZrvFeedbackQueue::flush() {
  if (flushing_ || items_.empty() || !may_send()) co_return;
  flushing_ = true;
  tasks_.run(deliver());  // to the end, also when whoever waits for it goes elsewhere
  while (flushing_) co_await loop_.next_frame();
}

// What is written meanwhile waits for the next time.
Task<> ZrvFeedbackQueue::deliver() {
  std::vector<std::string> keys;
  for (const Item& item : items_) keys.push_back(item.key);
  for (const std::string& key : keys) {
    const Fate fate = co_await send(key);
    if (fate == Fate::waits) break;
  }
  flushing_ = false;
  changed.emit();
}

Task<ZrvFeedbackQueue::Fate> ZrvFeedbackQueue::send(std::string key) {
  const auto item = std::ranges::find(items_, key, &Item::key);
  if (item == items_.end()) co_return Fate::skipped;
  ++item->attempts;
  ApiRequest request = make_request(calls::feedback, item->body);
  request.request_key = key;
  const ApiResponse answer = co_await player_.api.send_request(std::move(request));
  last_code_ = answer.code;
  if (answer.ok) {
    remove(key);
    delivered.emit(key, text_of(answer.body, "feedback_id"));
    co_return Fate::delivered;
  }
  const bool for_good = answer.status == 400 || answer.status == 409 || answer.status == 422 ||
                        answer.code == "demo_restricted";
  if (for_good) {
    remove(key);
    rejected.emit(key, answer.code);
    co_return Fate::refused;
  }
  save();
  // An item that can't be sent never will be, so it must not hold up the others.
  co_return answer.code == "invalid_request" && answer.status == 0 ? Fate::skipped : Fate::waits;
}

}  // namespace zrv
