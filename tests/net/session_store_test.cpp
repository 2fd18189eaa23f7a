#include "net/session_store.h"

#include "base/random.h"
#include "tests/net/backend_fixture.h"

namespace zrv {
namespace {

constexpr const char* ORIGIN = "https://play.example";
constexpr double NOW = 1'800'000'000;

struct CountingStorage : MemorySessionStorage {
  bool save_session(const std::string& saved) override {
    ++writes;
    return MemorySessionStorage::save_session(saved);
  }
  int writes = 0;
};

struct SessionStore : testing::Test {
  SessionStore() { clock.set_unix_seconds(NOW); }

  Json stored() const { return parse_json(memory.text).value(); }
  // Whether the record still reads after the change.
  std::optional<StoredSession> reads(const char* pointer, Json value) {
    Json record = stored();
    record[Json::json_pointer(pointer)] = std::move(value);
    MemorySessionStorage changed;
    changed.text = to_text(record);
    return ZrvSessionStore(&changed, contracts(), clock).load_record(ORIGIN);
  }

  ManualClock clock;
  CountingStorage memory;
  ZrvSessionStore store{&memory, contracts(), clock};
  const Json session = session_of(PLAYER, "access", "refresh");
  const NavigationHint room{.room_id = OTHER_PLAYER};
};

TEST_F(SessionStore, KeepsASessionForItsBackendOnly) {
  EXPECT_TRUE(store.save_session(ORIGIN, session, "key"));
  EXPECT_EQ(store.load_session(ORIGIN), session);
  EXPECT_EQ(store.load_refresh_key(ORIGIN), "key");
  EXPECT_TRUE(store.load_session("https://other.example").is_null());
  EXPECT_TRUE(store.save_session(ORIGIN, session));
  EXPECT_EQ(store.load_refresh_key(ORIGIN), "");
  EXPECT_FALSE(store.save_session("", session));
  EXPECT_FALSE(store.save_session(ORIGIN, {{"player_id", PLAYER}}));
  store.clear();
  EXPECT_FALSE(store.load_record(ORIGIN));

  ZrvSessionStore nowhere(nullptr, contracts(), clock);
  EXPECT_FALSE(nowhere.available() || nowhere.save_session(ORIGIN, session));
}

TEST_F(SessionStore, AnotherPlayerLosesTheHintButNotTheBootstrap) {
  const auto bootstrap = store.prepare_guest(ORIGIN, make_uuid());
  ASSERT_TRUE(bootstrap);
  EXPECT_EQ(store.prepare_guest(ORIGIN, make_uuid())->request_key, bootstrap->request_key)
      << "an interrupted try";
  store.save_session(ORIGIN, session);
  EXPECT_FALSE(store.prepare_guest(ORIGIN, make_uuid()));
  EXPECT_TRUE(store.save_navigation(ORIGIN, room));
  EXPECT_TRUE(store.save_measurement_choice(ORIGIN, true));

  store.save_session(ORIGIN, session_of(PLAYER, "new", "new"));
  EXPECT_TRUE(store.load_record(ORIGIN)->navigation);
  EXPECT_TRUE(store.load_measurement_choice(ORIGIN));
  store.save_session(ORIGIN, session_of(OTHER_PLAYER, "new", "new"));
  const auto record = store.load_record(ORIGIN);
  EXPECT_FALSE(record->navigation || record->measurement_choice);
  EXPECT_EQ(record->guest_bootstrap->installation_nonce, bootstrap->installation_nonce);
}

TEST_F(SessionStore, AHintKeepsTheTimeOfItsFirstSave) {
  EXPECT_FALSE(store.save_navigation(ORIGIN, room)) << "nobody is signed in";
  store.save_session(ORIGIN, session);
  store.save_navigation(ORIGIN, room);
  const int writes = memory.writes;
  clock.set_unix_seconds(NOW + 100);
  EXPECT_TRUE(store.save_navigation(ORIGIN, room));
  EXPECT_EQ(memory.writes, writes);
  EXPECT_EQ(store.load_record(ORIGIN)->navigation->saved_at, NOW);
  NavigationHint cancelled = room;
  cancelled.cancel_requested = true;
  EXPECT_TRUE(store.save_navigation(ORIGIN, cancelled));
  EXPECT_EQ(store.load_record(ORIGIN)->navigation->saved_at, NOW + 100);
  EXPECT_FALSE(store.save_navigation(ORIGIN, {.match_id = PLAYER}));
  EXPECT_FALSE(store.save_navigation(ORIGIN, {.room_id = "room"}));
}

TEST_F(SessionStore, DamageCostsWhatItTouches) {
  store.save_session(ORIGIN, session);
  store.save_navigation(ORIGIN, room);
  store.save_measurement_choice(ORIGIN, true);
  enum Loss { none, hint, choice, all };
  const struct {
    const char* pointer;
    Json value;
    Loss loss;
  } cases[] = {{"/schema_version", 1, none},
               {"/schema_version", 3, all},
               {"/origin", "https://other.example", all},
               {"/session/player_id", "me", all},
               {"/session", 5, all},
               {"/refresh_request_key", std::string(64, 'k'), none},
               {"/refresh_request_key", std::string(65, 'k'), all},
               {"/guest_bootstrap", {{"request_key", PLAYER}}, all},
               {"/filler", std::string(8192, 'x'), all},
               {"/navigation/player_id", OTHER_PLAYER, hint},
               {"/navigation/saved_at", NOW - 86400, none},
               {"/navigation/saved_at", NOW - 86401, hint},
               {"/navigation/saved_at", NOW + 60, none},
               {"/navigation/saved_at", NOW + 61, hint},
               {"/navigation/saved_at", NOW + 0.5, hint},
               {"/navigation/cancel_requested", 1, hint},
               {"/navigation/match_id", PLAYER, hint},
               {"/navigation/more", 1, hint},
               {"/measurement_choice/disclosure_version", "v0", choice},
               {"/measurement_choice/enabled", 1, choice}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.pointer + (" = " + c.value.dump().substr(0, 40)));
    const auto record = reads(c.pointer, c.value);
    ASSERT_EQ(record.has_value(), c.loss != all);
    if (!record) continue;
    EXPECT_EQ(record->navigation.has_value(), c.loss != hint);
    EXPECT_EQ(record->measurement_choice.has_value(), c.loss != choice);
  }
  memory.text.insert(1, R"("origin":"https://other.example",)");
  EXPECT_FALSE(store.load_record(ORIGIN)) << "a key twice";
}

TEST_F(SessionStore, ARecordWithoutASessionHoldsOnlyABootstrap) {
  store.prepare_guest(ORIGIN, make_uuid());
  EXPECT_TRUE(reads("/schema_version", 2));
  EXPECT_FALSE(reads("/schema_version", 1));
}

}  // namespace
}  // namespace zrv
