#pragma once
#include <span>
#include <string_view>

namespace content::flags {

// A flag described in words, so that more than 200 flags fit into a short table. "-wr tb" is the Czech one: a white row over a red
// one, and a blue triangle.
//
// Colours: w white, r red, b blue, g green, y yellow, k black, s sky blue, n navy, o orange, m maroon, t turquoise, a amber
//
// The first word is the field: how it is divided, and its colours.
//   -wrb   rows                              |wrb   columns
//   /wr    halves, divided by a rising line  ~wr    halves, divided by a falling line
//   %wrbg  quarters
//   +wrb   a white field with a red cross left of the middle, and a thinner blue cross on it
//   #wrb   the same with the crosses in the middle
//
// Each other word is a symbol on the field: its kind, its colour, and its place if it isn't in the middle.
//   discs     o small, O large, y lower half
//   stars     s small, S large, 6 with six points, j a sun, l a leaf or flower, 3 three legs
//   groups    . a row of stars, n the Southern Cross, : a star in each corner, c a ring of dots, & rows of dots in the canton
//   shapes    k diamond, K large diamond, ^ mountain or tree, v coat of arms, e bird, m moon with a star, + small cross,
//             = writing with a sword
//   edges     t triangle on the left, T on the right, > across the flag, b bar on the left, z serrated bar, B border
//   lines     i upright bar, I cross, d rising diagonal, D falling diagonal, x both diagonals
//   cantons   q plain, u with the Union Jack; U is a whole Union Jack
//   places    h at the left edge, l left of the middle, f on the right, g upper right, p lower right, u above the middle,
//             c in the canton (the upper left quarter), d below the canton
//
// If a flag repeats a triangle, a diagonal, a mountain or ">", each is smaller than the one before: "tk ty" is a yellow triangle
// with a black border.
struct Flag {
  std::string_view codes;  // ISO 3166 codes of the countries that have this flag
  std::string_view words;
};

std::span<const Flag> AllFlags();

}  // namespace content::flags
