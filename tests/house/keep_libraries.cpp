// For sanitized tests. The leak check runs last, when a graphics driver that is already unloaded no longer
// holds its memory; so libraries stay loaded.
#include <dlfcn.h>

int dlclose(void*) noexcept {
  return 0;
}

// Clang 14 guesses where libraries keep the variables of a thread, and now and then the leak check crashes on
// a wrong guess. It finds them without.
extern "C" const char* __asan_default_options() {
  return "intercept_tls_get_addr=0";
}
