// Hair as solid volumes over the skull.
#pragma once

#include "assets/people/tailor.h"

namespace zrv::assets {

// Offers each style as a function from a head's field to the pieces that go over it; all share one
// signature, so callers can swap them freely.
std::vector<Piece> buzz_cut(const Field& head);
std::vector<Piece> flat_top(const Field& head);
std::vector<Piece> curls(const Field& head);
std::vector<Piece> quiff(const Field& head);
std::vector<Piece> afro(const Field& head);
std::vector<Piece> mohawk(const Field& head);
std::vector<Piece> bob(const Field& head);
std::vector<Piece> ponytail(const Field& head);
std::vector<Piece> cap(const Field& head);

}  // namespace zrv::assets
