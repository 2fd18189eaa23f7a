/*
 * Exercises a journal on disk of rewards that were asked for but not yet granted. A record begins
 * with a match and a request key, gets an intent with its expiry, and goes when the reward is
 * granted, a week after its expiry or when room is needed. configure() has to come first and reads
 * the file of one scope. The tests look at the results through a second journal on the same file
 * or write the file themselves, and name each refusal by its code.
 */
#include "client/offers/pending_reward_recovery.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/files.h"
#include "base/hash.h"
#include "base/json.h"
#include "base/random.h"
#include "base/text.h"
#include "tests/base/temporary_folder.h"

namespace zrv {
namespace {

constexpr const char* SCOPE = "https://api.example.net:1";
constexpr const char* EXPIRY = "2028-02-29T10:00:00.5Z";
// EXPIRY in Unix seconds, rounded up: 10:00:00 on that leap day is 1835431200, and the half second
// makes it 201 at the end.
constexpr std::int64_t EXPIRY_SECONDS = 1835431201;
constexpr std::int64_t WEEK = 7 * 24 * 60 * 60;

struct PendingRewards : testing::Test {
  Result<> open(ZrvPendingRewardRecovery& journal) {
    return journal.configure(SCOPE, std::make_unique<RewardJournalFile>(files, SCOPE));
  }
  // As after a restart.
  std::vector<PendingReward> stored() {
    ZrvPendingRewardRecovery journal;
    EXPECT_TRUE(open(journal));
    return journal.records();
  }
  // A sound record before any intent. Intent and expiry are either both empty or both filled.
  Json record() const {
    return {{"match_id", match}, {"request_key", key}, {"intent_id", ""}, {"offer_expires_at", ""}};
  }
  // Opens a journal on the given file content and returns the code of the refusal, empty if there
  // was none. healthy() has to agree with the outcome each time.
  std::string_view code_of(const std::string& text) {
    files.write(name, text);
    ZrvPendingRewardRecovery journal;
    const Result<> opened = open(journal);
    EXPECT_EQ(journal.healthy(), static_cast<bool>(opened));
    return opened.code();
  }
  // Wraps the records in a correct header, so that only the list itself can be refused.
  std::string_view code_of_list(const Json& records) {
    return code_of(to_text({{"schema_version", 1}, {"scope_hash", sha256_hex(SCOPE)}, {"records", records}}));
  }

  TemporaryFolder folder;
  Files files{folder.path()};
  // Asked from the class itself, so that the tests write to the very file that the journal opens.
  const std::string name = RewardJournalFile(files, SCOPE).name();
  const std::string match = make_uuid(), key = make_uuid(), intent = make_uuid();
};

TEST_F(PendingRewards, AreOnTheDiskAtEveryStep) {
  ZrvPendingRewardRecovery journal;
  ASSERT_TRUE(open(journal));
  // The id is given in capitals and stored in lower case, so the second begin() in lower case
  // finds the same record. Repeating a step with the same values succeeds, as does removing an
  // intent that isn't there; a caller may therefore simply try again.
  ASSERT_TRUE(journal.begin(upper_case(match), key));
  EXPECT_EQ(stored(), std::vector<PendingReward>({{match, key, "", ""}}));
  EXPECT_TRUE(journal.begin(match, key));
  ASSERT_TRUE(journal.attach_intent(match, intent, EXPIRY));
  EXPECT_EQ(stored(), std::vector<PendingReward>({{match, key, intent, EXPIRY}}));
  EXPECT_TRUE(journal.attach_intent(match, intent, EXPIRY));
  EXPECT_TRUE(journal.remove_granted(make_uuid()));
  ASSERT_TRUE(journal.remove_granted(intent));
  EXPECT_TRUE(stored().empty());
}

TEST_F(PendingRewards, RefusedChangesLeaveEverythingAsItWas) {
  ZrvPendingRewardRecovery journal;
  EXPECT_EQ(journal.begin(match, key).code(), "not_healthy");
  ASSERT_TRUE(open(journal));
  ASSERT_TRUE(journal.begin(match, key));
  const std::string other = make_uuid();
  // A match keeps its key and a key its match: either one with another partner is a conflict.
  EXPECT_EQ(journal.begin(match, other).code(), "key_conflict");
  EXPECT_EQ(journal.begin(other, key).code(), "key_conflict");
  EXPECT_EQ(journal.begin("x", other).code(), "invalid_uuid");
  EXPECT_EQ(journal.attach_intent(other, intent, EXPIRY).code(), "match_missing");
  // A day that doesn't exist, an offset instead of Z, a time before 1970, and nothing at all.
  for (const char* expiry : {"2028-02-30T10:00:00Z", "2028-02-29T10:00:00+01:00", "1969-12-31T23:59:59Z", ""})
    EXPECT_EQ(journal.attach_intent(match, intent, expiry).code(), "dto_invalid") << expiry;
  ASSERT_TRUE(journal.attach_intent(match, intent, EXPIRY));
  EXPECT_EQ(journal.attach_intent(match, other, EXPIRY).code(), "intent_replace_rejected");

  // The disk refuses, too: something else has the file's name.
  files.remove(name);
  // A directory under the file's name makes the writing fail. The journal has to save before it
  // changes its memory, or records() would differ from the disk afterwards.
  std::filesystem::create_directory(files.path(name));
  EXPECT_EQ(journal.begin(other, make_uuid()).code(), "persist_failed");
  EXPECT_EQ(journal.remove_granted(intent).code(), "persist_failed");
  EXPECT_EQ(journal.records(), std::vector<PendingReward>({{match, key, intent, EXPIRY}}));
}

TEST_F(PendingRewards, ExpiredOnesGoAfterAWeek) {
  ZrvPendingRewardRecovery journal;
  ASSERT_TRUE(open(journal));
  ASSERT_TRUE(journal.begin(match, key));
  ASSERT_TRUE(journal.attach_intent(match, intent, EXPIRY));
  // Without an intent this record has no expiry, so prune() leaves it and it is the one that
  // remains.
  ASSERT_TRUE(journal.begin(make_uuid(), make_uuid()));
  EXPECT_EQ(journal.prune(0).code(), "invalid_clock");
  // The limit itself counts as expired: at 1836036000 nothing goes, one second later the record
  // does.
  EXPECT_EQ(*journal.prune(EXPIRY_SECONDS + WEEK - 1), 0);
  EXPECT_EQ(*journal.prune(EXPIRY_SECONDS + WEEK), 1);
  EXPECT_EQ(stored().size(), 1);
}

TEST_F(PendingRewards, AFullJournalMakesRoomWhereNothingWasReserved) {
  Json records = Json::array();
  for (std::size_t i = 0; i < ZrvPendingRewardRecovery::MAX_RECORDS; ++i) {
    Json next = record();
    next["match_id"] = make_uuid();
    next["request_key"] = make_uuid();
    // Only the second record has no intent, so it is the one that make_room() may give up. The
    // others have an offer reserved and stay.
    if (i != 1) next["intent_id"] = make_uuid(), next["offer_expires_at"] = EXPIRY;
    records.push_back(next);
  }
  // Also leaves the full file on the disk, which the journal opens next.
  ASSERT_EQ(code_of_list(records), "");
  ZrvPendingRewardRecovery journal;
  ASSERT_TRUE(open(journal));
  EXPECT_EQ(journal.begin(match, key).code(), "capacity_full");
  ASSERT_TRUE(journal.make_room());
  EXPECT_EQ(journal.records().size(), records.size() - 1);
  EXPECT_EQ(journal.for_match(records[1]["match_id"].get<std::string>()), nullptr);
  EXPECT_TRUE(journal.begin(match, key));
}

TEST_F(PendingRewards, ForeignAndDamagedFilesAreRefused) {
  // An empty file counts as an empty journal. After that the checks go from the outside in: JSON,
  // type, number of fields, their names, version, scope. Two fields give "corrupt_fields", three
  // with a wrong name "missing_field". A version written as 1.0 passes, so the scope is what fails
  // there.
  EXPECT_EQ(code_of(""), "");
  EXPECT_EQ(code_of("{"), "corrupt_json");
  EXPECT_EQ(code_of("[]"), "corrupt_type");
  EXPECT_EQ(code_of(R"({"records":[],"schema_version":1})"), "corrupt_fields");
  EXPECT_EQ(code_of(R"({"records":[],"schema_version":1,"x":1})"), "missing_field");
  EXPECT_EQ(code_of(R"({"records":[],"schema_version":2,"scope_hash":""})"), "bad_version");
  EXPECT_EQ(code_of(R"({"records":[],"schema_version":1.0,"scope_hash":"x"})"), "scope_mismatch");
  EXPECT_EQ(code_of("\xff"), "read_failed");
  EXPECT_EQ(code_of(std::string(ZrvPendingRewardRecovery::MAX_BYTES + 1, ' ')), "read_failed");

  const auto with = [&](const char* field, const Json& value) {
    Json one = record();
    one[field] = value;
    return one;
  };
  EXPECT_EQ(code_of_list(Json::object()), "bad_records");
  EXPECT_EQ(code_of_list(Json::array({record()})), "");
  // An intent without an expiry, no UUID, an expiry without an intent, a number as key, and a
  // field too many.
  for (const Json& bad : {with("intent_id", intent), with("match_id", "x"), with("offer_expires_at", EXPIRY),
                          with("request_key", 1), with("more", "")})
    EXPECT_EQ(code_of_list(Json::array({bad})), "bad_record") << to_text(bad);
  // Each pair shares only one of the two ids, so the code tells which of them was repeated.
  EXPECT_EQ(code_of_list(Json::array({record(), with("request_key", make_uuid())})), "duplicate_match");
  EXPECT_EQ(code_of_list(Json::array({record(), with("match_id", make_uuid())})), "duplicate_key");
}

TEST_F(PendingRewards, AFileThatLeadsElsewhereIsNeitherReadNorWritten) {
  // The target is empty, and an empty file would open without an error. "read_failed" therefore
  // comes from the link itself and not from what it leads to.
  files.write("elsewhere", "");
  std::filesystem::create_symlink(files.path("elsewhere"), files.path(name));
  ZrvPendingRewardRecovery journal;
  EXPECT_EQ(open(journal).code(), "read_failed");
  EXPECT_FALSE(RewardJournalFile(files, SCOPE).write_atomic("x"));
}

}  // namespace
}  // namespace zrv
