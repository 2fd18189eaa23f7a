// Which request is answered by whom.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "backend/handlers.h"

namespace zrv {

enum class Access { anybody, player, server };

struct Route {
  std::string_view method;
  std::string_view path;  // "*" stands for one part
  Access access;
  // Records that the bodies must follow; empty: any object.
  std::string_view request;
  std::string_view answer;
  Handler handler;
};

// Null when there is none. `ids` gets what stood at each "*".
const Route* find_route(std::string_view method, std::string_view path, std::vector<std::string>& ids);

}  // namespace zrv
