#include "client/menu/fitting_grid.h"

#include <algorithm>
#include <utility>

namespace zrv {

FittingGrid::FittingGrid(std::string name, float least, int most_columns)
    : Grid(std::move(name), 1), least_(least), most_(most_columns) {
  hear(resized, [this] { fit(); });
}

void FittingGrid::fit() {
  const float between = gap(Look::h_separation);
  const float columns = (size().x + between) / (least_ * text_scale() + between);
  set_columns(std::clamp(static_cast<int>(columns), 1, most_));
}

}  // namespace zrv
