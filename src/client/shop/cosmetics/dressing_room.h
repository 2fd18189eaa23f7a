// The ways to what a player wears, and back to where he came from. Keeps the look that he makes, on this
// device and with his account, which also hears of what he has put on without a connection.
#pragma once

#include <cstdint>
#include <string>

#include "client/shop/cosmetics/cosmetic_store.h"
#include "client/shop/economy.h"

namespace zrv {

class DressingRoom : MenuScreen {
 public:
  struct Parts {
    Economy& economy;
    Possessions& own;
    const ZrvCosmetics& catalogue;
    Renderer* renderer = nullptr;  // null when nothing is drawn
  };
  // All of it outlives the room.
  DressingRoom(const ScreenKit& kit, const Parts& parts);

  // `from`: the screen that Back leads to.
  void open_cosmetics(std::string from);
  void open_avatar_creator();

 private:
  bool keep_look(const Avatar& look);
  // A look that was made without a connection, or whose answer got lost, waits for the next one.
  void send_look();
  void mark_unsent(bool unsent);
  Task<> upload(Avatar look);
  void send_cosmetics();
  Task<> upload_cosmetics();

  const ScreenKit kit_;
  const Parts parts_;
  bool unsent_;
  bool sending_ = false;
  std::int64_t next_try_ms_ = 0;
  bool sending_cosmetics_ = false;
  std::int64_t next_cosmetics_ms_ = 0;
  Connection changed_;
  Tasks tasks_;
};

}  // namespace zrv
