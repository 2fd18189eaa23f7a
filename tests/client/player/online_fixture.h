// Players with the whole online flow, and the real backend behind a line that the test can spoil.
#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "client/road/online.h"
#include "tests/backend/line.h"
#include "tests/backend/local_backend.h"
#include "tests/base/temporary_folder.h"

namespace zrv {

// The cheapest cosmetic of a kind.
inline const CatalogItem& cheapest(std::string_view kind) {
  const auto items = content().cosmetics.of_kind(kind);
  return **std::ranges::min_element(items, {}, [](const CatalogItem* item) { return item->price_gold; });
}

struct OnlineTest : testing::Test, LocalBackend, Line {
  OnlineTest() : Line(clock, [this](const HttpCall& call) { return pass(call); }) {
    clock.set_unix_seconds(1'800'000'000);
  }

  // One device: what it stores stays when the program starts anew.
  struct Device {
    struct Disk : MemorySessionStorage {
      bool save_session(const std::string& saved) override {
        return !full && MemorySessionStorage::save_session(saved);
      }
      bool full = false;
    } storage;
    TemporaryFolder folder;
    Files files{folder.path()};
    std::vector<std::string> pages;
    bool has_browser = true;
  };
  std::unique_ptr<Online> start(Device& device) {
    auto player = std::make_unique<Online>(PlayerServices{
        .loop = loop,
        .contracts = contracts(),
        .content = content(),
        .files = device.files,
        .storage = &device.storage,
        .features = features,
        .open_browser =
            [&device](const std::string& url) {
              device.pages.push_back(url);
              return device.has_browser;
            },
        .read_config =
            [this] { return ClientConfig{.api_url = address(), .exchange_widget_prefix = exchange}; },
        .usable_authority = {}});
    EXPECT_TRUE(player->api.configure(address()));
    return player;
  }
  // A player who is online.
  std::unique_ptr<Online> arrive(Device& device) {
    auto player = start(device);
    EXPECT_TRUE(finish(player->flow.boot(make_uuid())));
    return player;
  }

  HttpAnswer pass(const HttpCall& call) {
    if (deaf) return {0, ""};
    if (!broken.empty() && call.path.starts_with(broken)) return answer_of_broken;
    HttpAnswer answer = backend.handle(call);
    // The backend has done it, but its answer gets lost or damaged.
    if (!spoiled.empty() && call.path == spoiled.front().path) {
      answer = spoiled.front().answer;
      spoiled.pop_front();
    }
    return answer;
  }
  std::string key_of_last(const std::string& path) const {
    for (std::size_t i = calls.size(); i-- > 0;) {
      if (calls[i].path == path) return calls[i].headers.at("idempotency-key");
    }
    return "";
  }

  Json profile_of(const Online& player) {
    return records.find("player", player.flow.session_player_id())["profile"];
  }

  struct Spoiled {
    std::string path;
    HttpAnswer answer;
  };
  std::deque<Spoiled> spoiled;
  bool deaf = false;   // hangs up on everybody
  std::string broken;  // what begins so gets this answer
  HttpAnswer answer_of_broken;
  std::string exchange;  // where pages that take other coins begin
  Features features{.debug = true};
};

}  // namespace zrv
