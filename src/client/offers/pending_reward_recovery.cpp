/*
 * Keeps a journal of rewards that were begun but not yet granted, so that they survive a restart.
 * A record starts in begin() with a match and a request key, gets its intent and expiry in
 * attach_intent(), and goes with remove_granted(), prune() or make_room(). Each change is made on
 * a copy and written to storage before memory takes it over. The journal is tied to one scope by a
 * hash, and reading refuses the whole of it when one part is wrong.
 */
#include "client/offers/pending_reward_recovery.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <utility>

#include "base/files.h"
#include "base/hash.h"
#include "base/json.h"
#include "base/random.h"
#include "base/text.h"
#include "base/utc_time.h"
#include "base/utf8.h"
#include "sim/wire/contracts.h"

namespace zrv {
namespace {

constexpr int SCHEMA_VERSION = 1;
constexpr std::int64_t LAST_SECOND = 253402300799;  // of the year 9999

Json to_record(const PendingReward& reward) {
  return {{"intent_id", reward.intent_id},
          {"match_id", reward.match_id},
          {"offer_expires_at", reward.offer_expires_at},
          {"request_key", reward.request_key}};
}

std::string to_envelope(const std::string& scope_hash, const std::vector<PendingReward>& rewards) {
  Json records = Json::array();
  for (const PendingReward& reward : rewards) records.push_back(to_record(reward));
  return to_text({{"records", records}, {"schema_version", SCHEMA_VERSION}, {"scope_hash", scope_hash}});
}

// A record is in one of two states: open, with intent and expiry both empty, or answered, with
// both valid. Half of the pair makes it unusable. Ids are put in lower case here, since later
// searches compare them as plain text.
std::optional<PendingReward> parse_reward(const Json& record) {
  const auto id = [&](const char* key) { return lower_case(read_text(field(record, key)).value_or("")); };
  const auto expiry = read_text(field(record, "offer_expires_at"));
  const bool whole = record.is_object() && record.size() == 4 && expiry &&
                     read_text(field(record, "match_id")) && read_text(field(record, "request_key")) &&
                     read_text(field(record, "intent_id"));
  if (!whole) return std::nullopt;
  PendingReward reward{id("match_id"), id("request_key"), id("intent_id"), *expiry};
  const bool answered = is_uuid(reward.intent_id) && offer_end(*expiry) > 0;
  const bool open = reward.intent_id.empty() && expiry->empty();
  if (!is_uuid(reward.match_id) || !is_uuid(reward.request_key) || (!answered && !open)) return std::nullopt;
  return reward;
}

bool repeats(const std::vector<PendingReward>& rewards, std::string PendingReward::* id) {
  std::set<std::string_view> known;
  for (const PendingReward& reward : rewards) known.insert(reward.*id);
  // A set keeps equal ids once, so three records with two different ids give 2 < 3.
  return known.size() < rewards.size();
}

Result<std::vector<PendingReward>> parse_records(const Json& list) {
  if (!list.is_array()) return Failure{"bad_records"};
  if (list.size() > ZrvPendingRewardRecovery::MAX_RECORDS) return Failure{"capacity_exceeded"};
  std::vector<PendingReward> rewards;
  for (const Json& record : list) {
    auto reward = parse_reward(record);
    if (!reward) return Failure{"bad_record"};
    rewards.push_back(std::move(*reward));
  }
  if (repeats(rewards, &PendingReward::match_id)) return Failure{"duplicate_match"};
  if (repeats(rewards, &PendingReward::request_key)) return Failure{"duplicate_key"};
  return rewards;
}

Result<std::vector<PendingReward>> parse_envelope(const std::string& text, const std::string& scope_hash) {
  // Checked first, so that an oversized text is never parsed.
  if (text.size() > ZrvPendingRewardRecovery::MAX_BYTES) return Failure{"oversized"};
  const auto envelope = parse_json(text);
  if (!envelope) return Failure{"corrupt_json"};
  if (!envelope->is_object()) return Failure{"corrupt_type"};
  // Repeated keys have to be looked for in the text, as the parsed object keeps only one of each.
  if (envelope->size() != 3 || !ZrvContracts::no_duplicate_keys(text)) return Failure{"corrupt_fields"};
  for (const char* key : {"schema_version", "scope_hash", "records"})
    if (!envelope->contains(key)) return Failure{"missing_field"};
  if (field(*envelope, "schema_version") != SCHEMA_VERSION) return Failure{"bad_version"};
  // Stops a journal that was written for another player or backend from being taken for this one.
  if (field(*envelope, "scope_hash") != scope_hash) return Failure{"scope_mismatch"};
  return parse_records(field(*envelope, "records"));
}

bool is_utf8(std::string_view rest) {
  while (!rest.empty())
    if (!take_character(rest)) return false;
  return true;
}

}  // namespace

std::int64_t offer_end(std::string_view utc) {
  const auto seconds = parse_utc(utc);
  // 0 stands for no usable end, and callers rely on that: an open record has an empty expiry and
  // so never runs out.
  if (!seconds || *seconds <= 0) return 0;
  const std::size_t point = utc.find('.');
  const std::string_view fraction =
      point == std::string_view::npos ? "" : utc.substr(point + 1, utc.find_first_of("Z+") - point - 1);
  // Part of a second is rounded up, so an offer isn't over too early: 12:00:00.5 ends at 12:00:01,
  // while 12:00:00.000 stays as it is.
  return *seconds + (fraction.find_first_of("123456789") == std::string_view::npos ? 0 : 1);
}

// --- The file

RewardJournalFile::RewardJournalFile(Files& files, std::string_view scope)
    : files_(files), name_("zrv-reward-pending-" + sha256_hex(scope) + ".json") {}

// A link in the file's place was not put there by us.
bool RewardJournalFile::sound() const {
  std::error_code error;
  // symlink_status looks at the link itself. Plain status would follow it and report the file
  // behind it.
  const auto status = std::filesystem::symlink_status(files_.path(name_), error);
  return status.type() == std::filesystem::file_type::not_found || std::filesystem::is_regular_file(status);
}

std::optional<std::string> RewardJournalFile::read_text() {
  if (!sound()) return std::nullopt;
  // No file is an empty journal, which is a good start. Nothing returned means that reading
  // failed, and the two must stay apart.
  if (!files_.exists(name_)) return "";
  auto text = files_.read(name_, ZrvPendingRewardRecovery::MAX_BYTES);
  return text && is_utf8(*text) ? text : std::nullopt;
}

bool RewardJournalFile::write_atomic(const std::string& text) {
  return sound() && text.size() <= ZrvPendingRewardRecovery::MAX_BYTES && files_.write(name_, text);
}

bool RewardJournalFile::set_aside() {
  std::error_code error;
  // The damaged file is kept under another name, which leaves its place free for a new journal.
  std::filesystem::rename(files_.path(name_), files_.path(name_ + ".damaged"), error);
  return !error;
}

// --- The journal

Result<> ZrvPendingRewardRecovery::configure(std::string_view scope,
                                             std::unique_ptr<RewardJournalStorage> storage) {
  // The old journal is closed first, so whatever fails below leaves no records and no storage.
  close();
  if (scope.empty()) return Failure{"scope_invalid"};
  scope_hash_ = sha256_hex(scope);
  const auto text = storage->read_text();
  if (!text) return Failure{"read_failed"};
  if (!text->empty()) {
    auto rewards = parse_envelope(*text, scope_hash_);
    if (!rewards) return Failure{rewards.code()};
    records_ = std::move(*rewards);
  }
  // Taken over only after the contents have passed.
  storage_ = std::move(storage);
  return {};
}

void ZrvPendingRewardRecovery::close() {
  storage_.reset();
  records_.clear();
}

const PendingReward* ZrvPendingRewardRecovery::for_match(std::string_view match_id) const {
  // The pointer leads into records_ and holds only until the next successful write.
  const auto found = std::ranges::find(records_, lower_case(std::string(match_id)), &PendingReward::match_id);
  return found == records_.end() ? nullptr : &*found;
}

// Only what is on the disk counts.
Result<> ZrvPendingRewardRecovery::write(std::vector<PendingReward> next) {
  const std::string text = to_envelope(scope_hash_, next);
  if (text.size() > MAX_BYTES || !storage_->write_atomic(text)) return Failure{"persist_failed"};
  // After a failed write the records stay as they were, so memory never runs ahead of the file.
  records_ = std::move(next);
  return {};
}

Result<> ZrvPendingRewardRecovery::begin(std::string_view match_id, std::string_view request_key) {
  if (!healthy()) return Failure{"not_healthy"};
  if (!is_uuid(match_id) || !is_uuid(request_key)) return Failure{"invalid_uuid"};
  const std::string key = lower_case(std::string(request_key));
  // Beginning again with the same key succeeds without a write, so a repeated call does no harm.
  // Another key for the match is refused, since the first may already have been used.
  if (const PendingReward* known = for_match(match_id))
    return known->request_key == key ? Result<>() : Failure{"key_conflict"};
  // A key also belongs to one match only. Parsing refuses a journal in which two share one.
  if (std::ranges::count(records_, key, &PendingReward::request_key) > 0) return Failure{"key_conflict"};
  if (records_.size() >= MAX_RECORDS) return Failure{"capacity_full"};
  std::vector<PendingReward> next = records_;
  next.push_back({.match_id = lower_case(std::string(match_id)), .request_key = key});
  return write(std::move(next));
}

Result<> ZrvPendingRewardRecovery::attach_intent(std::string_view match_id, std::string_view intent_id,
                                                 const std::string& offer_expires_at) {
  if (!healthy()) return Failure{"not_healthy"};
  if (!is_uuid(match_id)) return Failure{"invalid_uuid"};
  if (!is_uuid(intent_id) || offer_end(offer_expires_at) == 0) return Failure{"dto_invalid"};
  const PendingReward* known = for_match(match_id);
  if (!known) return Failure{"match_missing"};
  const std::string id = lower_case(std::string(intent_id));
  // The same intent again is fine, even with another expiry, which is then ignored. A different
  // one never replaces it.
  if (!known->intent_id.empty())
    return known->intent_id == id ? Result<>() : Failure{"intent_replace_rejected"};
  std::vector<PendingReward> next = records_;
  // `known` points into records_, so its position there is used to find the same record in the
  // copy.
  PendingReward& reward = next[static_cast<std::size_t>(known - records_.data())];
  reward.intent_id = id;
  reward.offer_expires_at = offer_expires_at;
  return write(std::move(next));
}

Result<> ZrvPendingRewardRecovery::remove_granted(std::string_view intent_id) {
  if (!healthy()) return Failure{"not_healthy"};
  if (!is_uuid(intent_id)) return Failure{"invalid_uuid"};
  std::vector<PendingReward> next = records_;
  const std::string id = lower_case(std::string(intent_id));
  const auto granted = [&](const PendingReward& reward) { return reward.intent_id == id; };
  // An intent that isn't in the journal counts as done, and nothing is written.
  return std::erase_if(next, granted) > 0 ? write(std::move(next)) : Result<>();
}

Result<int> ZrvPendingRewardRecovery::prune(std::int64_t now_unix) {
  if (!healthy()) return Failure{"not_healthy"};
  // A clock outside this range could drop records wrongly, so nothing is pruned by it.
  if (now_unix <= 0 || now_unix > LAST_SECOND) return Failure{"invalid_clock"};
  std::vector<PendingReward> next = records_;
  const int dropped = static_cast<int>(std::erase_if(next, [&](const PendingReward& reward) {
    const std::int64_t end = offer_end(reward.offer_expires_at);
    // A record goes at the very second the retention ends. Open ones have an end of 0 and stay.
    return end > 0 && now_unix >= end + RETENTION_SECONDS_BEYOND_EXPIRY;
  }));
  if (dropped == 0) return 0;
  if (const auto written = write(std::move(next)); !written) return Failure{written.code()};
  return dropped;
}

Result<> ZrvPendingRewardRecovery::make_room() {
  if (!healthy()) return Failure{"not_healthy"};
  // begin() adds at the back, so the first open record is the oldest. Answered ones are never
  // given up here: if all are answered, this succeeds without making room and begin() still
  // refuses.
  const auto oldest = std::ranges::find(records_, "", &PendingReward::intent_id);
  if (records_.size() < MAX_RECORDS || oldest == records_.end()) return {};
  std::vector<PendingReward> next = records_;
  next.erase(next.begin() + (oldest - records_.begin()));
  return write(std::move(next));
}

}  // namespace zrv
