#include "client/menu/navigator.h"

#include "base/log.h"

namespace zrv {

bool Navigator::open(std::string_view name) const {
  const auto found = builders_.find(name);
  if (found == builders_.end()) {
    log_error("no screen is called " + std::string(name));
    return false;
  }
  const Builder build = found->second;  // a screen may replace itself
  build();
  return true;
}

}  // namespace zrv
