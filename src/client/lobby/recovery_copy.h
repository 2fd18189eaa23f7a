// What players read in place of an error's code.
#pragma once

#include <string>
#include <string_view>

namespace zrv {

// In English. A code that nobody has a sentence for shows its words; no code, no sentence.
std::string friend_recovery_copy(std::string_view code);

}  // namespace zrv
