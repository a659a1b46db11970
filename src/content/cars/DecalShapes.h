#pragma once
#include <cstdint>
#include <string_view>
#include <vector>
#include "content/cars/DecalPainting.h"

// Colours and shapes shared by several decals.
namespace content::decals {

constexpr Color Ink(uint32_t hex) { return Color::Hex(hex); }
constexpr Color inkBlack = Ink(0x121316), inkWhite = Ink(0xF4F2EC), inkSilver = Ink(0xA8AEB6), inkGold = Ink(0xE8B23A);

void FillAll(DecalPainting& decal, const Paint& paint);
Paint FromNoseToTail(const DecalPainting& decal, Color nose, Color tail);  // returns a gradient along the car
Path Mirrored(Path shape);                                                 // swaps left and right

// A flame or a feather: from its root to its tip, bent on the way.
struct Tongue {
  Vector2 root;
  Vector2 tip;
  float width;
  float bend;  // how far its middle lies beside the line from root to tip
};
Path PathOf(const Tongue& tongue, float outset = 0);
Tongue Mirrored(const Tongue& tongue);
// Tongues are painted in several layers, such as a dark edge, a colour and a bright core.
struct Layer {
  float outset;  // m by which the layer stands out beyond the tongue's own outline; negative: inside
  Color ink;
};

// layers: the lowest one first
void PaintTongues(const DecalFace& face, const std::vector<Tongue>& tongues, const std::vector<Layer>& layers);

// Paints waves as printed on cloth, or scales: rows of discs, each over the one behind. low, high: opposite corners of the painted
// area, in m; ink: colour of the discs; line: colour of their edges
void PaintWaves(const DecalFace& face, Vector2 low, Vector2 high, float radius, Color ink, Color line);

// Paints a disc with a start number.
void PaintRoundel(const DecalFace& face, Vector2 center, float radius, std::string_view number, Color ring);
// Paints start numbers on the bonnet and the roof.
void PaintTopNumbers(DecalPainting& decal, std::string_view number, Color ring);

}  // namespace content::decals
