// All rule tables at once, for code that reads many of them.
#pragma once

#include "sim/rules/avatar.h"
#include "sim/rules/call_ins.h"
#include "sim/rules/command.h"
#include "sim/rules/constants.h"
#include "sim/rules/loadout.h"
#include "sim/rules/numbers.h"
#include "sim/rules/weapons.h"
#include "sim/rules/zones.h"
