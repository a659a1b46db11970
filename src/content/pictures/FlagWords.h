#pragma once
#include <span>
#include <string_view>

namespace content::flags {

// A flag described in words, so that 250 flags fit into a short table. "-wr tb" is the Czech one: a white row over a red one, and a
// blue triangle.
//
// The first word is the field: how it is divided, and its colours, for whose letters see ColorOf in Flags.cpp.
//   -abc   rows                             |abc   columns
//   /ab    halves below a rising line       ~ab    halves below a falling line
//   +abc   a cross left of the middle       #abc   a cross in the middle
//   %abcd  quarters
//
// Each other word is a symbol on the field: its kind (see PaintSymbol), its colour, and its place (see symbolPositions) if it isn't
// in the middle. All these letters are explained in Flags.cpp.
struct Flag {
  std::string_view codes;  // ISO 3166 codes of the countries that have this flag
  std::string_view words;
};
std::span<const Flag> AllFlags();

}  // namespace content::flags
