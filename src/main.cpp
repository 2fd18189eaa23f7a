#include <algorithm>
#include <span>
#include <string_view>

#include "base/features.h"
#include "client/client.h"
#include "server/program.h"

int main(int count, char** values) {
  const std::span arguments(values, static_cast<std::size_t>(count));
  const auto is_server = [](std::string_view argument) { return argument == "--server"; };
  if (zrv::build_features().dedicated_server || std::ranges::any_of(arguments, is_server))
    return zrv::run_server();
  return zrv::run_client();
}
