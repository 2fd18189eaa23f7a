// The game without a network: the player has an account, but nobody to play with.
#include "client/shell/online_part.h"

namespace zrv {

std::unique_ptr<Possessions> make_possessions(PlayerServices services) {
  services.usable_authority = [](const std::string&) { return true; };  // connections check it themselves
  return std::make_unique<Possessions>(services);
}

std::unique_ptr<OnlinePart> make_online_part(const Services& /*services*/,
                                             const OnlinePart::Parts& /*parts*/) {
  return nullptr;
}

}  // namespace zrv
