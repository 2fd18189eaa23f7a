// What kind of build this is. Handed in, so that tests can ask for any kind.
#pragma once

namespace zrv {

struct Features {
  bool debug = false;
  bool dedicated_server = false;
  bool brox_demo = false;
  bool web = false;
  bool mobile = false;
};

// Those of the program that is running.
Features build_features();

}  // namespace zrv
