// Commands from their text, without the records in between: nearly all that a server has to read.
#pragma once

#include <optional>
#include <string_view>

#include "sim/rules/command.h"

namespace zrv::ZrvRules {

// Reads the very text that command_record() gives. Nothing for every other text, sound or not, which is left
// to parse_command().
std::optional<Command> read_command(std::string_view text);

}  // namespace zrv::ZrvRules
