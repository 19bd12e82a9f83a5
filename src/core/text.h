#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/literal.h"
#include "core/pool.h"

// Texts are bytes that hold UTF-8. Widths, lengths and positions count bytes unless a name says
// otherwise; positions count from 1.
namespace text {

// The pieces between the separators, empty ones included. An empty text has no pieces. "%." stands
// for a point.
std::vector<std::string> split(std::string_view text, std::string_view separator);
std::vector<std::string> splitbystr(std::string_view text,
                                    std::string_view separator);  // not empty

std::string align_left(std::string_view text, std::size_t width);
std::string align_right(std::string_view text, std::size_t width);
std::string align_center(std::string_view text, std::size_t width);
std::string trim(std::string_view text);
std::string trim_typed(std::string_view text);  // of the wide blanks of a Chinese keyboard, too

// "12", "-0.5", "+3e2" or "0x1E"; nothing unless all of it is a finite number.
Value ToNumber(std::string_view text);

bool startswith(std::string_view text, std::string_view prefix);
bool endswith(std::string_view text, std::string_view suffix);

// The character that begins at a byte, and its length as its first byte tells it.
std::pair<std::string, int> getword(std::string_view text, std::size_t position);
int len_utf8(std::string_view text);  // characters
// Characters. Names are checked with `countWide`: all but ASCII characters then count 2.
int utf8length(std::string_view text, bool countWide = false);
std::string utf8sub(std::string_view text, int firstCharacter, int count);
std::string utf8fit(std::string_view text, int most);  // as much as is no longer, counted wide

// Fills a pattern from a table or of our own: %d %i %u %x %X %o %c %f %e %g %s %% with the flags,
// width and precision of C. Surplus arguments are ignored, missing ones are written as an empty
// text or leave their code standing, and what is no such code is written as it stands.
//   text::Format("%s Lv.%d", {name, level})
enum class Missing { Empty, AsItStands };
std::string Format(std::string_view pattern, const Args& args, Missing missing = Missing::Empty);
// The same for what a fight writes: it asks the heap for nothing.
PoolString FormatInPlay(std::string_view pattern, const Args& args,
                        Missing missing = Missing::Empty);

// The table whose literal body this is, without its outer braces.
inline Table String2Table(std::string_view text) { return ReadLiteral(text); }

}  // namespace text
