#include "client/shop/cosmetics/dressing_room.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/random.h"
#include "base/settings.h"
#include "client/people/avatar_from_photo.h"
#include "client/player/player.h"
#include "client/shop/cosmetics/avatar_creator.h"
#include "net/client_config.h"

namespace zrv {
namespace {

constexpr const char* UNSENT_FILE = "zrv-avatar.cfg";
constexpr std::int64_t BETWEEN_TRIES_MS = 30000;

}  // namespace

DressingRoom::DressingRoom(const ScreenKit& kit, const Parts& parts)
    : MenuScreen(kit),
      kit_(kit),
      parts_(parts),
      unsent_(Settings(kit.services.user_files, UNSENT_FILE).get("avatar", "unsent") == true),
      changed_(kit.player.changed.connect([this] {
        if (!player_.profile) return;
        send_look();
        send_cosmetics();
      })) {}

void DressingRoom::open_cosmetics(std::string from) {
  frame_.clear_ui();
  auto& store = frame_.panel().add<ZrvCosmeticStore>(
      kit_,
      ZrvCosmeticStore::Parts{parts_.own.store, parts_.own.wardrobe, parts_.catalogue, parts_.renderer});
  parts_.economy.end_with_sign_out(store);
  store.hear(store.closed, [this, from] { navigator_.open(from); });
  frame_.opened.emit();
}

void DressingRoom::open_avatar_creator() {
  frame_.clear_ui();
  const auto saved = ZrvAvatarFromPhoto::load_saved(kit_.services.user_files);
  auto& creator = frame_.panel().add<ZrvAvatarCreator>(
      kit_, saved ? Avatar(*saved) : Avatar(),
      load_client_config(services_.files, services_.features).avatar_page,
      Random(static_cast<std::uint64_t>(services_.clock.us())), parts_.renderer);
  creator.hear(creator.finished, [this, &creator](const Avatar& look) {
    if (!keep_look(look)) return creator.tell("This device is too full to save your look.");
    navigator_.open("home");
  });
  creator.hear(creator.cancelled, [this] { navigator_.open("home"); });
  frame_.opened.emit();
}

bool DressingRoom::keep_look(const Avatar& look) {
  if (!ZrvAvatarFromPhoto::save(kit_.services.user_files, look)) return false;
  mark_unsent(true);
  next_try_ms_ = 0;
  send_look();
  return true;
}

void DressingRoom::mark_unsent(bool unsent) {
  unsent_ = unsent;
  Settings settings(kit_.services.user_files, UNSENT_FILE);
  settings.set("avatar", "unsent", unsent);
  if (!settings.save()) log_error("zrv-avatar.cfg could not be written");
}

void DressingRoom::send_look() {
  const std::int64_t now = services_.clock.ms();
  if (sending_ || player_.busy || !player_.session || now < next_try_ms_ || !unsent_) return;
  const auto look = ZrvAvatarFromPhoto::load_saved(kit_.services.user_files);
  if (!look) return;
  next_try_ms_ = now + BETWEEN_TRIES_MS;
  tasks_.run(upload(*look));
}

Task<> DressingRoom::upload(Avatar look) {
  sending_ = true;
  const Outcome sent = co_await parts_.own.account.save_avatar(look);
  sending_ = false;
  // The look counts as sent only if he has made no other one meanwhile.
  const auto now = ZrvAvatarFromPhoto::load_saved(kit_.services.user_files);
  if (sent.ok && now && static_cast<const Avatar&>(*now) == look) mark_unsent(false);
}

void DressingRoom::send_cosmetics() {
  if (sending_cosmetics_ || player_.busy || services_.clock.ms() < next_cosmetics_ms_) return;
  if (!parts_.own.wardrobe.cosmetics_view().unsent.empty()) tasks_.run(upload_cosmetics());
}

Task<> DressingRoom::upload_cosmetics() {
  sending_cosmetics_ = true;
  co_await parts_.own.wardrobe.send_unsent();
  sending_cosmetics_ = false;
  // Where another request came first, its end is the next occasion.
  const bool failed = !player_.busy && !parts_.own.wardrobe.cosmetics_view().unsent.empty();
  if (failed) next_cosmetics_ms_ = services_.clock.ms() + BETWEEN_TRIES_MS;
}

}  // namespace zrv
