/*
 * Turns macros set at compile time into flags, more than one of which can be on.
 */
#include "base/features.h"

#ifdef __APPLE__
#include <TargetConditionals.h>
#endif

namespace zrv {

Features build_features() {
  Features features;
#ifndef NDEBUG
  features.debug = true;
#endif
#ifdef ZRV_DEDICATED_SERVER
  features.dedicated_server = true;
#endif
#ifdef ZRV_BROX_DEMO
  features.brox_demo = true;
#endif
#ifdef __EMSCRIPTEN__
  features.web = true;
#endif
#if defined(__ANDROID__) || (defined(TARGET_OS_IPHONE) && TARGET_OS_IPHONE)
  // Apple's header also defines TARGET_OS_IPHONE on a Mac, as 0, so its value counts too.
  features.mobile = true;
#endif
  return features;
}

}  // namespace zrv
