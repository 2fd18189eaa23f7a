// Who is in a crew room: its code, and the two sides with four seats each.
#pragma once

#include <array>
#include <functional>
#include <string>

#include "client/player/play_records.h"
#include "client/services.h"
#include "engine/ui/containers.h"

namespace zrv {

class Label;

class ZrvRoomRoster : public VBox {
 public:
  explicit ZrvRoomRoster(const Services& services);
  std::string_view type_name() const override { return "ZrvRoomRoster"; }

  // `label_for` names a member by his player id.
  void bind(const Room& room, const std::function<std::string(const std::string&)>& label_for);

 protected:
  void on_ready() override;

 private:
  Label& add_team(Team team);

  const Services services_;
  Label* summary_;
  Grid* teams_;
  std::array<Label*, 2> members_;  // red, blue
};

}  // namespace zrv
