/*
 * Drives the share adapter with a test phone and a manual clock, and compares the returned status,
 * the adapter's state and the order of its signals. The fixture writes each signal as a word into
 * one text, so a complete round reads lock, open, free and the control that gets the focus back. A
 * share first renders a card while the loop turns, an invitation reaches the phone within the
 * call; both then wait for the platform's outcome and for the return to the game.
 */
#include "client/offers/share_adapter.h"

#include "tests/client/offers/offers_fixture.h"

namespace zrv {
namespace {

constexpr const char* CODE = "AB23CD45";

struct ShareAdapter : testing::Test {
  ShareAdapter() {
    hear(sharing.interaction_lock_changed, [this](bool held) { heard += held ? "lock " : "free "; });
    hear(sharing.chooser_presented, [this] { heard += "open "; });
    hear(sharing.focus_restore_requested, [this](const std::string& control) { heard += control + " "; });
  }
  template <class S, class Receiver>
  void hear(S& signal, Receiver receiver) {
    connections.push_back(signal.connect(std::move(receiver)));
  }
  ShareResponse finish(Task<ShareResponse> share) {
    while (!share.done()) loop.turn();
    return share.take();
  }
  ShareResponse invite() { return sharing.begin_invite(CODE, "invite"); }
  // The loop is not turned here, so the adapter has to be told to look at the clock.
  void wait(std::int64_t ms) {
    clock.advance_ms(ms);
    sharing.advance();
  }

  ManualClock clock;
  MainLoop loop{clock};
  const ZrvTextCatalog texts{};
  const ZrvResultCardRenderer renderer{loop, shared_fonts(), texts};
  SharingPhone phone;
  ZrvShareAdapter sharing{loop, &phone, renderer};
  const ResultProjection won{
      .winner = Team::red, .local_team = Team::red, .red_score = 200, .human_count = 1};
  std::string heard;
  // Declared last and so destroyed first, while the signals and the text the receivers write to
  // still exist.
  std::vector<Connection> connections;
};

TEST_F(ShareAdapter, HandsTheCardToTheSystemAndTheFocusBack) {
  // Spaces and tabs are dropped and the letters raised, so this code reaches the phone as
  // AB23CD45.
  EXPECT_EQ(finish(sharing.begin_share(won, " ab23\tcd45", "share")).status, ShareStatus::pending);
  EXPECT_THAT(phone.texts, testing::ElementsAre("Zorvane - Room AB23CD45"));
  EXPECT_TRUE(phone.picture.starts_with("iVBORw0KGgo"));
  EXPECT_EQ(phone.picture.size() % 4, 0);
  EXPECT_EQ(invite().reason, "share_in_progress");
  phone.platform_resumed.emit();  // says nothing before the sheet was open
  EXPECT_EQ(sharing.state(), ShareState::awaiting_chooser);
  phone.share_outcome.emit("presented");
  phone.share_outcome.emit("presented");
  phone.platform_resumed.emit();
  EXPECT_EQ(sharing.state(), ShareState::idle);
  EXPECT_EQ(heard, "lock open free share ");
}

TEST_F(ShareAdapter, UnderstandsWhatTheSystemSaysDuringTheCall) {
  const struct {
    std::vector<const char*> says;
    ShareStatus status;
    ShareState state;
    const char* heard;
  } cases[] = {
      {{}, ShareStatus::pending, ShareState::awaiting_chooser, "lock "},
      {{"what?"}, ShareStatus::pending, ShareState::awaiting_chooser, "lock "},
      {{"presented"}, ShareStatus::pending, ShareState::awaiting_chooser, "lock open "},
      {{"presented", nullptr}, ShareStatus::settled, ShareState::idle, "lock open free invite "},
      {{"failed"}, ShareStatus::failed, ShareState::idle, "lock free "},
      {{"presented", "failed"}, ShareStatus::quarantined, ShareState::quarantined, "lock open free "},
  };
  for (const auto& c : cases) {
    // The phone speaks while the invitation is still being made, before the status is returned. A
    // failure after presented contradicts it, so the lock is freed but the state stays quarantined
    // until the signals below.
    phone.says = c.says;
    EXPECT_EQ(invite().status, c.status) << c.heard;
    EXPECT_EQ(sharing.state(), c.state) << c.heard;
    EXPECT_EQ(std::exchange(heard, ""), c.heard);
    phone.share_outcome.emit("presented");
    phone.platform_resumed.emit();
    EXPECT_EQ(sharing.state(), ShareState::idle) << c.heard;
    heard.clear();
  }
  EXPECT_EQ(sharing.history().size(), ZrvShareAdapter::HISTORY);
}

TEST_F(ShareAdapter, WaitsForTheGameToComeBackWhenTheSystemFallsSilent) {
  const struct {
    const char* name;
    std::function<void()> trouble;
  } cases[] = {{"time", [this] { wait(1); }}, {"left", [this] { sharing.leave_context(); }}};
  for (const auto& c : cases) {
    ASSERT_EQ(invite().status, ShareStatus::pending);
    // One millisecond short of the limit the lock is still held. Both troubles then free it
    // without asking for the focus, and new invitations are refused until platform_resumed.
    wait(ZrvShareAdapter::WATCHDOG_MS - 1);
    EXPECT_TRUE(sharing.lock_held()) << c.name;
    c.trouble();
    EXPECT_FALSE(sharing.lock_held()) << c.name;
    EXPECT_EQ(invite().reason, "native_operation_unresolved") << c.name;
    phone.platform_resumed.emit();
    EXPECT_EQ(heard, "lock free ") << c.name;
    heard.clear();
  }
}

TEST_F(ShareAdapter, LeavingDropsACardThatIsBeingMade) {
  Task<ShareResponse> share = sharing.begin_share(won, "", "share");
  // One turn starts the card without finishing it, which is the moment this test needs.
  loop.turn();
  ASSERT_EQ(sharing.state(), ShareState::preparing);
  EXPECT_EQ(invite().reason, "share_in_progress");
  EXPECT_EQ(sharing.state(), ShareState::preparing);
  sharing.leave_context();
  EXPECT_EQ(sharing.state(), ShareState::idle);
  // The next one may begin at once, and the first does not disturb it.
  Task<ShareResponse> next = sharing.begin_share(won, "", "share");
  EXPECT_EQ(finish(std::move(share)).reason, "stale_context");
  EXPECT_EQ(finish(std::move(next)).status, ShareStatus::pending);
  EXPECT_EQ(phone.texts.size(), 1);
}

TEST_F(ShareAdapter, WhoeverHearsOfTheLockMayLeave) {
  // The receiver leaves while begin_invite is still telling of the lock, so the adapter has to
  // look at its state again before it calls the phone.
  hear(sharing.interaction_lock_changed, [this](bool held) {
    if (held) sharing.leave_context();
  });
  EXPECT_EQ(invite().reason, "stale_context");
  EXPECT_TRUE(phone.texts.empty());
  EXPECT_FALSE(sharing.lock_held());
}

TEST_F(ShareAdapter, RefusesWhatTheSystemShouldNotSee) {
  for (const char* code : {"", "AB23CD4", "AB23CD450", "IB23CD45", "AB23CD40", "AB23CD4\xc3\xa9"})
    EXPECT_EQ(sharing.begin_invite(code, "invite").reason, "invalid_room_code") << code;
  ResultProjection nobody = won;
  nobody.human_count = 0;
  EXPECT_EQ(finish(sharing.begin_share(nobody, "", "share")).reason, "bad_composition");
  // A share may go without a code, as it does in the tests above, but a code that is given must be
  // sound.
  EXPECT_EQ(finish(sharing.begin_share(won, "AB", "share")).reason, "invalid_room_code");
  phone.missing = "share_invite";
  EXPECT_EQ(invite().reason, "bridge_missing_share_invite");
  EXPECT_EQ(ZrvShareAdapter(loop, nullptr, renderer).begin_invite(CODE, "").reason, "no_bridge");
  EXPECT_EQ(sharing.state(), ShareState::idle);
}

}  // namespace
}  // namespace zrv
