// "MAKE YOUR GANGSTER": the player's own look, from rows of choices, by chance or from a photo, which never
// leaves the device.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/random.h"
#include "client/menu/menu_screen.h"
#include "client/people/worn_look.h"
#include "client/shop/cosmetics/photo_picker.h"
#include "client/shop/first_look.h"
#include "engine/ui/label.h"

namespace zrv {

class PosedBody;

class ZrvAvatarCreator : MenuScreen, public Control {
 public:
  // `avatar_page`: where players without a photo picker make their look; empty: nowhere. `chance` rolls
  // looks. The renderer outlives it; null when nothing is drawn.
  ZrvAvatarCreator(const ScreenKit& kit, Avatar initial, std::string avatar_page, Random chance,
                   Renderer* renderer);
  std::string_view type_name() const override { return "ZrvAvatarCreator"; }

  Signal<Avatar> finished;
  Signal<> cancelled;

  const Avatar& look() const { return look_; }
  void tell(std::string text);

 protected:
  void on_ready() override;
  void on_frame(double seconds) override;

 private:
  using Field = std::string Avatar::*;
  struct Row;

  void add_controls(Box& column);
  void add_rows();
  void add_options(Control& row, const Row& options);
  void add_swatches(Control& row, const Row& swatches);
  void rebuild_preview();
  void take(Avatar look);
  void randomize_look();
  void pick_photo();
  void photo_picked(const std::string& path);

  Avatar look_;
  const std::string avatar_page_;
  Random chance_;
  PhotoPicker picker_;
  Renderer* const renderer_;
  std::optional<FirstLook> first_look_;
  PosedBody* body_ = nullptr;
  Box* head_ = nullptr;
  Label* status_ = nullptr;
  Box* rows_ = nullptr;
  float yaw_ = 0.0f;
};

}  // namespace zrv
