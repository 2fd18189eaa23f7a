// What single backend records must fulfil beyond the types of their fields.
#pragma once

#include <string_view>

#include "base/json_fwd.h"

namespace zrv {

using RecordRule = bool (*)(const Json& record);

// Null when the record has no rule of its own. A rule sees a record whose fields passed their types.
RecordRule record_rule(std::string_view record);

}  // namespace zrv
