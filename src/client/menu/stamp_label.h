// The running build, as a small text in a corner: who sends a picture of the game also sends its version.
#pragma once

namespace zrv {

class Control;
class Label;
class ZrvVersion;

Label& stamp_label(Control& parent, const ZrvVersion& version, float font_size = 14.0f);

}  // namespace zrv
