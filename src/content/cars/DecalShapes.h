#pragma once
#include <cstdint>
#include <string_view>
#include <vector>
#include "content/cars/DecalPainting.h"

// Colours and shapes shared by several decals.
namespace content::decals {

constexpr Color Ink(uint32_t hex) { return Color::Hex(hex); }
constexpr Color inkBlack = Ink(0x121316);
constexpr Color inkWhite = Ink(0xF4F2EC);
constexpr Color inkSilver = Ink(0xA8AEB6);
constexpr Color inkGold = Ink(0xE8B23A);

void FillAll(DecalPainting& decal, const Paint& paint);
Paint FromNoseToTail(const DecalPainting& decal, Color nose, Color tail);  // returns a gradient along the car
Path Mirrored(Path shape);                                                 // swaps left and right

// ---- tongues: flames, feathers and drops

// A shape with a round root and a pointed tip, bent on the way.
struct Tongue {
  Vector2 root;
  Vector2 tip;
  float width;
  float bend;  // how far its middle lies beside the line from root to tip
};
Path PathOf(const Tongue& tongue, float outset = 0);  // outset: see Layer
Tongue Mirrored(const Tongue& tongue);

// Tongues are painted in several layers, such as a dark edge, a colour and a bright core.
struct Layer {
  float outset;  // m by which the layer stands out beyond the tongue's own outline; negative: inside
  Color ink;
};
void PaintTongues(
    const DecalFace& face, const std::vector<Tongue>& tongues, const std::vector<Layer>& layers);  // lowest layer first

// ---- waves

// Paints waves as printed on cloth, or scales: rows of discs, each of which covers a part of the previous row. low, high: opposite
// corners of the painted area; ink: colour of the discs; line: colour of their edges
void PaintWaves(const DecalFace& face, Vector2 low, Vector2 high, float radius, Color ink, Color line);

// ---- start numbers, on a white disc with a coloured ring

void PaintRoundel(const DecalFace& face, Vector2 center, float radius, std::string_view number, Color ring);
void PaintTopNumbers(DecalPainting& decal, std::string_view number, Color ring);  // on the bonnet and the roof

}  // namespace content::decals
