#include "base/math.h"
