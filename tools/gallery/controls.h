// The page with every control in every state.
#pragma once

namespace zrv {

class UiRoot;

// The interface must stand in a tree. Its buttons are held, its fields written in.
void build_controls(UiRoot& ui, float text_scale);

}  // namespace zrv
