/*
 * Edits a UTF-8 text through a caret and an anchor; what lies between them is selected, and
 * nothing is when they are equal. Foreign text enters through cleaned, and deleting one character
 * means selecting it first and then erasing the selection. After a change both ends are set anew,
 * so that neither points past the text.
 */
#include "engine/text/text_edit.h"

#include <algorithm>

#include "base/utf8.h"

namespace zrv {
namespace {

// `most` counts the characters kept, so bytes thrown away do not use up the limit. A tab becomes a
// space.
std::string cleaned(std::string_view text, bool line_feeds, std::size_t most) {
  std::string clean;
  for (std::size_t count = 0; !text.empty() && count < most;) {
    const auto letter = take_character(text);
    if (!letter) {
      text.remove_prefix(1);
      continue;
    }
    const bool feed = *letter == U'\n';
    if ((*letter < U' ' && !feed && *letter != U'\t') || *letter == 0x7f) continue;
    append_character(clean, (feed && !line_feeds) || *letter == U'\t' ? U' ' : *letter);
    ++count;
  }
  return clean;
}

}  // namespace

void TextEdit::set_text(std::string_view text) {
  text_ = cleaned(text, line_feeds, limit > 0 ? limit : std::string::npos);
  move_to(text_.size());
}

bool TextEdit::insert(std::string_view text) {
  // What is selected makes room: with a limit of 10, 8 characters and 3 of them selected, 5 are
  // kept and 5 may come. The min keeps the difference from wrapping below 0 when the text is
  // already longer than the limit.
  const std::size_t kept = count_characters(text_) - count_characters(selected());
  const std::size_t most = limit == 0 ? std::string::npos : limit - std::min(limit, kept);
  const std::string clean = cleaned(text, line_feeds, most);
  if (clean.empty()) return false;
  erase_selected();
  text_.insert(caret_, clean);
  move_to(caret_ + clean.size());
  return true;
}

bool TextEdit::erase_selected() {
  if (caret_ == anchor_) return false;
  const std::size_t from = selection_start();
  text_.erase(from, selection_end() - from);
  caret_ = anchor_ = from;
  return true;
}

bool TextEdit::erase_before() {
  if (caret_ == anchor_) anchor_ = before(caret_);
  return erase_selected();
}

bool TextEdit::erase_after() {
  if (caret_ == anchor_) anchor_ = next(caret_);
  return erase_selected();
}

// A place inside a character goes back to its first byte.
void TextEdit::move_to(std::size_t place, bool select) {
  caret_ = std::min(place, text_.size());
  while (caret_ > 0 && caret_ < text_.size() && !starts_character(text_[caret_])) --caret_;
  if (!select) anchor_ = caret_;
}

void TextEdit::move_by(int characters, bool select) {
  // Without Shift the caret leaves a selection at its end.
  if (!select && caret_ != anchor_) return move_to(characters < 0 ? selection_start() : selection_end());
  std::size_t place = caret_;
  for (; characters > 0; --characters) place = next(place);
  for (; characters < 0; ++characters) place = before(place);
  move_to(place, select);
}

void TextEdit::select_all() {
  anchor_ = 0;
  caret_ = text_.size();
}

std::string_view TextEdit::selected() const {
  return std::string_view(text_).substr(selection_start(), selection_end() - selection_start());
}

std::size_t TextEdit::next(std::size_t place) const {
  if (place < text_.size()) ++place;
  while (place < text_.size() && !starts_character(text_[place])) ++place;
  return place;
}

std::size_t TextEdit::before(std::size_t place) const {
  if (place > 0) --place;
  while (place > 0 && !starts_character(text_[place])) --place;
  return place;
}

}  // namespace zrv
