// What players decide about advertisements and measurement, for the settings.
#pragma once

#include "client/menu/screen_frame.h"

namespace zrv {

class Offers;

// All of it outlives the controls.
void add_privacy_settings(Control& box, const Services& services, ScreenFrame& frame, Offers& offers);

}  // namespace zrv
