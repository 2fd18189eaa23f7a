// Bytes as letters, digits, "+" and "/", filled up with "=".
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace zrv {

std::string to_base64(std::string_view bytes);
// Nothing for any other text.
std::optional<std::string> from_base64(std::string_view text);

}  // namespace zrv
