// What the OpenGL device is and can do. For use once a window is open.
#pragma once

#include <string_view>

namespace zrv {

std::string_view device_name();
std::string_view device_version();  // of its OpenGL
bool device_has(std::string_view extension);

// Whether the device draws with the processor's cores. What costs a graphics card nothing may cost such a
// device milliseconds.
bool is_software_device();

}  // namespace zrv
