// What a look adds to a body: hair, beard, accessory, and the extra of a character.
#pragma once

#include "client/people/worn_look.h"
#include "client/people/worn_pieces.h"

namespace zrv {

// `head` hangs on the bone "Head", `chest` on "UpperChest". What the look doesn't name adds nothing.
void add_wear(const WornLook& look, WornPieces& head, WornPieces& chest);

// Whether the body's own hair gives way: to other hair, or, when it stands high, to what covers the head.
bool hides_hair(const WornLook& look, bool stands_high);

}  // namespace zrv
