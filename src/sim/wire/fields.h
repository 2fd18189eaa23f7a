// How the records of a live match list their members: once, in the order that travels, for writing
// (record_writer.h) and for reading (record_reader.h).
//
//   template <class Wire>
//   void fields(Wire& wire, Of<Wire, ZoneState>& zone) {
//     wire("owner", zone.owner);                            // always there
//     wire.optional("contested", zone.contested);           // always written, but may be missing
//     wire.sparse("capture_ticks", zone.capture_ticks, 0);  // left out at its usual value
//   }
//
// A record that travels as a list names its `columns` instead.
#pragma once

#include <cstdint>
#include <type_traits>

#include "base/table.h"

namespace zrv {

// What a reader accepts: a number's value, an enumeration's place in its table, a text's or a list's length.
// A second range, for the entries, follows that of a list.
// The greatest tick is a year of play away, so that sums of ticks always fit an int.
struct Range {
  std::int64_t min = 0;
  std::int64_t max = 1'000'000'000;
};

inline constexpr Range FLAG{0, 1};
// For an enumeration that travels as a number.
template <class E>
inline constexpr Range PLACES{0, static_cast<std::int64_t>(rows_of(E())) - 1};
inline constexpr Range ID{1};
inline constexpr Range RED_OR_BLUE{1, 2};  // places in names_of(Team)

template <class Wire, class Record>
using Of = std::conditional_t<Wire::WRITES, const Record, Record>;

template <class T>
concept IsOptional = requires(const T& v) { v.has_value(); };

template <class T>
concept IsList = requires(const T& v) { v.empty(); };

// These are left out when they are empty, whatever their type.
template <class T>
concept MayBeEmpty = IsOptional<T> || IsList<T>;

template <MayBeEmpty T>
bool is_empty(const T& v) {
  if constexpr (IsOptional<T>)
    return !v.has_value();
  else
    return v.empty();
}

}  // namespace zrv
