// Three windows on two devices, where people sign in, pay and delete accounts while hours pass and answers
// get lost. In whatever order that happens, nobody loses his account or what he has paid for.
#include <set>

#include "base/log.h"
#include "client/player/account_deletion.h"
#include "tests/client/player/online_fixture.h"

namespace zrv {
namespace {

constexpr const char* SKIN = "skin_all_corner_gold";

struct Walk : OnlineTest {
  struct Window {
    std::unique_ptr<Online> player;
    Tasks tasks;
  };
  struct Step {
    const char* name;
    void (Walk::*happens)();
  };

  explicit Walk(int seed) : random(static_cast<std::uint64_t>(seed)) {
    answer_of_broken = {503, "{}"};
    patience_ms = 0;
  }
  void TestBody() override {}
  Window& window() { return windows[at]; }
  Tasks& tasks() { return window().tasks; }
  Online& player() { return *window().player; }
  Device& device() { return devices[at / 2]; }
  std::string shown() { return window().player ? player().flow.session_player_id() : ""; }
  void wait() {
    const auto busy = [](const Window& one) { return !one.tasks.empty(); };
    for (int i = 0; i < 1000 && std::ranges::any_of(windows, busy); ++i) turn(50);
    EXPECT_TRUE(std::ranges::none_of(windows, busy)) << "waits for ever";
  }

  // Each player has a token, which guests take along to the account that they sign in to.
  void mark() {
    Json record = records.find("player", shown());
    if (record.is_null() || !marked.insert(shown()).second) return;
    record["items"].push_back(shown());
    records.save("player", shown(), record);
  }
  static std::set<std::string> tokens_of(const std::string& id, const Json& account) {
    std::set<std::string> tokens{id};
    for (const Json& token : field(account, "items")) tokens.insert(token.get<std::string>());
    return tokens;
  }

  // --- What may happen
  void open() {
    if (!window().player) window().player = start(device());
    if (shown().empty()) tasks().run(player().flow.boot(make_uuid()));
    wait();
    mark();
  }
  void close() {
    tasks().clear();
    window().player.reset();
  }
  void read() { tasks().run(player().flow.load_profile()); }
  void sign_in() {
    const std::string mail = random.whole(0, 1) == 0 ? "ace@example.com" : "bea@example.com";
    read();  // as the page does that asks for his address
    wait();
    if (shown().empty()) return;
    tasks().run(player().account.email_start(mail));
    wait();
    const Json sent = records.find("email_code", mail);
    if (!sent.is_null()) tasks().run(player().account.email_verify(mail, sent["code"]));
    wait();
  }
  void pay() {
    const std::string payer = shown();
    device().pages.clear();
    tasks().run(player().store.cosmetic_checkout(SKIN));
    wait();
    if (device().pages.empty()) return;
    const std::string order = device().pages.front().substr(device().pages.front().rfind('/') + 1);
    if (LocalBackend::pay(order, "paid") == 200) paid.insert(payer);
  }
  void delete_account() {
    const std::string id = shown();
    const Json account = records.find("player", id);
    ZrvAccountDeletion deletion(player().api);
    tasks().run(deletion.confirm());
    wait();
    if (deletion.state() == ZrvAccountDeletion::State::queued) player().flow.end_session();
    if (records.find("player", id).is_null()) deleted.merge(tokens_of(id, account));
  }
  void an_hour() { clock.advance_ms(3601 * 1000); }
  void lost_refresh() { spoiled = {{"/v1/auth/refresh", {503, "{}"}}}; }
  void bad_line() { broken = broken.empty() ? "/v1" : ""; }

  void go() {
    constexpr Step STEPS[] = {{"open", &Walk::open},        {"close", &Walk::close},
                              {"read", &Walk::read},        {"sign in", &Walk::sign_in},
                              {"pay", &Walk::pay},          {"delete account", &Walk::delete_account},
                              {"an hour", &Walk::an_hour},  {"lost refresh", &Walk::lost_refresh},
                              {"bad line", &Walk::bad_line}};
    at = static_cast<std::size_t>(random.whole(0, 2));
    const Step& step = shown().empty() ? STEPS[0] : STEPS[random.whole(0, std::size(STEPS) - 1)];
    story += "\n" + std::to_string(at) + " " + step.name;
    (this->*step.happens)();
    if (random.whole(0, 3) > 0) wait();
  }

  // Once all is well again.
  void check() {
    spoiled.clear();
    broken.clear();
    wait();
    an_hour();
    for (at = 0; at < windows.size(); ++at) {
      if (!shown().empty()) read();
      wait();
    }
    std::set<std::string> reached, kept, delivered;
    for (at = 0; at < windows.size(); ++at) close();
    for (at = 0; at < windows.size(); ++at) {
      for (int i = 0; i < 2 && shown().empty(); ++i) open();  // the first may hear that the account is gone
      reached.insert(shown());
    }
    for (const auto& [id, record] : records.all("player")) {
      if (!record.contains("email") && !reached.contains(id)) continue;
      const std::set<std::string> own = tokens_of(id, record);
      kept.insert(own.begin(), own.end());
      if (std::ranges::count(record["profile"]["cosmetics"]["owned"], Json(SKIN)) > 0)
        delivered.insert(own.begin(), own.end());
    }
    for (const std::string& one : marked) EXPECT_TRUE(kept.contains(one) || deleted.contains(one)) << one;
    for (const std::string& one : paid) EXPECT_TRUE(delivered.contains(one) || deleted.contains(one)) << one;
  }

  Random random;
  std::array<Device, 2> devices;
  std::array<Window, 3> windows;
  std::size_t at = 0;  // the window in which it happens
  std::set<std::string> marked, paid, deleted;
  std::string story;
};

TEST(Orders, CostNobodyHisAccount) {
  const LogCapture quiet;
  for (int seed = 0; seed < 300 && !HasFailure(); ++seed) {
    Walk walk(seed);
    for (int i = 0; i < 20; ++i) walk.go();
    walk.check();
    if (HasFailure()) ADD_FAILURE() << "seed " << seed << walk.story;
  }
}

}  // namespace
}  // namespace zrv
