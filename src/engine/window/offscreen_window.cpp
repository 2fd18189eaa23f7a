#include "engine/window/kinds.h"

#ifdef __EMSCRIPTEN__

namespace zrv {

std::unique_ptr<Window> open_offscreen_window(const Window::Options&) {
  return nullptr;
}

}  // namespace zrv

#else

#include <array>

#include <EGL/egl.h>
#include <EGL/eglext.h>

#include "base/log.h"

namespace zrv {
namespace {

struct EglContext {
  EGLDisplay display = EGL_NO_DISPLAY;
  EGLSurface surface = EGL_NO_SURFACE;
  EGLContext context = EGL_NO_CONTEXT;

  EglContext() = default;
  EglContext(const EglContext&) = delete;
  EglContext& operator=(const EglContext&) = delete;
  ~EglContext() {
    if (display == EGL_NO_DISPLAY) return;
    eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    if (context != EGL_NO_CONTEXT) eglDestroyContext(display, context);
    if (surface != EGL_NO_SURFACE) eglDestroySurface(display, surface);
    eglTerminate(display);
  }

  bool open(int width, int height);
};

// Mesa's platform without any display server; where it is missing, the system's default display.
EGLDisplay open_display() {
  const auto get =
      reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
  for (const bool surfaceless : {true, false}) {
    EGLDisplay display = EGL_NO_DISPLAY;
    if (!surfaceless)
      display = eglGetDisplay(EGL_DEFAULT_DISPLAY);
    else if (get)
      display = get(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (display != EGL_NO_DISPLAY && eglInitialize(display, nullptr, nullptr)) return display;
  }
  return EGL_NO_DISPLAY;
}

bool EglContext::open(int width, int height) {
  display = open_display();
  if (display == EGL_NO_DISPLAY || !eglBindAPI(EGL_OPENGL_ES_API)) return false;
  constexpr std::array<EGLint, 15> WANTED{EGL_SURFACE_TYPE,
                                          EGL_PBUFFER_BIT,
                                          EGL_RENDERABLE_TYPE,
                                          EGL_OPENGL_ES3_BIT,
                                          EGL_RED_SIZE,
                                          8,
                                          EGL_GREEN_SIZE,
                                          8,
                                          EGL_BLUE_SIZE,
                                          8,
                                          EGL_ALPHA_SIZE,
                                          8,
                                          EGL_DEPTH_SIZE,
                                          0,
                                          EGL_NONE};
  EGLConfig config = nullptr;
  EGLint count = 0;
  if (!eglChooseConfig(display, WANTED.data(), &config, 1, &count) || count == 0) return false;
  const std::array<EGLint, 5> size{EGL_WIDTH, width, EGL_HEIGHT, height, EGL_NONE};
  surface = eglCreatePbufferSurface(display, config, size.data());
  constexpr std::array<EGLint, 3> VERSION{EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
  context = eglCreateContext(display, config, EGL_NO_CONTEXT, VERSION.data());
  return surface != EGL_NO_SURFACE && context != EGL_NO_CONTEXT &&
         eglMakeCurrent(display, surface, surface, context) == EGL_TRUE;
}

class OffscreenWindow : public Window {
 public:
  OffscreenWindow(const Options& options, std::unique_ptr<EglContext> egl)
      : Window(Kind::offscreen), size_(options.width, options.height), egl_(std::move(egl)) {}

  News poll() override { return take_played(); }
  void present() override { eglSwapBuffers(egl_->display, egl_->surface); }
  Vec2i size() const override { return size_; }
  void type_text(bool, const PixelRect&) override {}

 private:
  Vec2i size_;
  std::unique_ptr<EglContext> egl_;
};

}  // namespace

std::unique_ptr<Window> open_offscreen_window(const Window::Options& options) {
  auto egl = std::make_unique<EglContext>();
  if (egl->open(options.width, options.height))
    return std::make_unique<OffscreenWindow>(options, std::move(egl));
  log_error("no OpenGL ES 3.0 for an off-screen picture");
  return nullptr;
}

}  // namespace zrv

#endif
