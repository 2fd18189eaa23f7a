// For sanitized tests. The leak check runs last, when a graphics driver that is already unloaded no longer
// holds its memory; so libraries stay loaded.
#include <dlfcn.h>

int dlclose(void*) noexcept {
  return 0;
}
