#include "client/shell/online_game.h"

#include "client/hud/cover_run.h"

namespace zrv {

OnlineGame::OnlineGame(const Services& services, const Parts& parts)
    : parts_(parts),
      contracts_(services.files),
      storage_(parts.files),
      online_({.loop = parts.loop,
               .contracts = contracts_,
               .content = parts.content,
               .files = parts.files,
               .storage = &storage_,
               .features = services.features,
               .open_browser = {}}),
      play(
          {parts.loop, contracts_, parts.content, services.features},
          [&services] { return load_client_config(services.files, services.features); }, online_.flow),
      screens_(services, {parts.frame, parts.navigator, play, parts.router, parts.content.maps}),
      deletion_(services, parts.frame, parts.navigator, online_.flow) {
  parts.navigator.set("delete_account", [this] { deletion_.open_account_deletion(); });
  parts.navigator.set("online", [this] {
    online_.flow.bot_difficulty = ZrvCoverRun::saved_difficulty(parts_.files);
    screens_.open();
  });
  parts.frame.follow_player([this] { return online_.flow.player_id(); });
  connections_.push_back(online_.flow.changed.connect([this] { tasks_.run(draw()); }));
  connections_.push_back(play.entered.connect([this] { tasks_.run(show_match()); }));
  connections_.push_back(play.finished.connect([this] { take_last_look(); }));
  connections_.push_back(play.stopped.connect([this] {
    if (!last_look_) parts_.stage.leave();
  }));
}

// Whatever shows a match looks at its map, mode and id once: they have to be there by then.
Task<> OnlineGame::show_match() {
  const auto& profile = online_.flow.profile;
  auto match = std::make_unique<LiveMatch>(play.client, parts_.loop.clock(), parts_.content, &parts_.feel,
                                           profile ? profile->loadout : GameLoadout());
  while (!match->fighter()) {
    co_await parts_.loop.next_frame();
    if (!play.playing()) co_return;
    match->take_news();
  }
  parts_.show_match(std::move(match));
}

// The server checks the result meanwhile.
void OnlineGame::take_last_look() {
  if (!parts_.stage.match()) return;  // it was over when he came
  screens_.remember(parts_.stage.match()->match());
  last_look_ = parts_.stage.last_look();
  last_look_->hear(last_look_->timeout, [this] {
    parts_.stage.leave();
    tasks_.run(draw());
  });
}

Task<> OnlineGame::draw() {
  co_await parts_.loop.end_of_frame();
  if (!parts_.stage.match()) screens_.render_online();
}

}  // namespace zrv
