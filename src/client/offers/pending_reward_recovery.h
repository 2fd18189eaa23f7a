// Which rewards the player has asked for and not yet been given: a small file for each player of each
// backend. What stands there survives a crash at any moment, so that a reward comes, and comes once.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "base/result.h"

namespace zrv {

class Files;

struct PendingReward {
  std::string match_id;
  std::string request_key;  // of the reservation; repeated for as long as it has no answer
  // Empty until the backend has answered it:
  std::string intent_id;
  std::string offer_expires_at;

  bool operator==(const PendingReward&) const = default;
};

// Where the text lies.
class RewardJournalStorage {
 public:
  virtual ~RewardJournalStorage() = default;
  // Empty when nothing is there, nothing when it can't be read.
  virtual std::optional<std::string> read_text() = 0;
  // All or nothing.
  virtual bool write_atomic(const std::string& text) = 0;
};

class RewardJournalFile : public RewardJournalStorage {
 public:
  // `scope` names the account: the backend's address, ":" and the player's id.
  RewardJournalFile(Files& files, std::string_view scope);

  std::optional<std::string> read_text() override;
  bool write_atomic(const std::string& text) override;
  // Keeps the file under another name, so that a new one can begin.
  bool set_aside();

  const std::string& name() const { return name_; }

 private:
  bool sound() const;

  Files& files_;
  const std::string name_;
};

// Ids may be given in either case and are kept in lower case. A refused change leaves file and memory alone.
class ZrvPendingRewardRecovery {
 public:
  static constexpr std::size_t MAX_BYTES = 65536;
  static constexpr std::size_t MAX_RECORDS = 128;
  static constexpr std::int64_t RETENTION_SECONDS_BEYOND_EXPIRY = 7 * 24 * 60 * 60;

  // Opens the journal of an account; refused, it is unhealthy until the next one. The codes are the file's
  // faults, "read_failed" when it could not be read at all.
  Result<> configure(std::string_view scope, std::unique_ptr<RewardJournalStorage> storage);
  void close();
  bool healthy() const { return storage_ != nullptr; }

  const std::vector<PendingReward>& records() const { return records_; }
  // Null when there is none.
  const PendingReward* for_match(std::string_view match_id) const;

  // The player wants the reward of a match: before anybody is asked for it.
  Result<> begin(std::string_view match_id, std::string_view request_key);
  Result<> attach_intent(std::string_view match_id, std::string_view intent_id,
                         const std::string& offer_expires_at);
  Result<> remove_granted(std::string_view intent_id);
  // Drops what expired more than a week ago; how many.
  Result<int> prune(std::int64_t now_unix);
  // When it is full: drops the oldest that never got an answer, for which no ad was ever shown.
  Result<> make_room();

 private:
  Result<> write(std::vector<PendingReward> next);

  std::unique_ptr<RewardJournalStorage> storage_;  // null: unhealthy
  std::string scope_hash_;
  std::vector<PendingReward> records_;  // oldest first
};

// When an offer ends, in whole Unix seconds: a started one counts whole. 0 for what is no such time.
std::int64_t offer_end(std::string_view utc);

}  // namespace zrv
