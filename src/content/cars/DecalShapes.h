#pragma once
#include <cstdint>
#include <vector>
#include "content/cars/DecalPainting.h"

// Colours and shapes shared by several decals.
namespace content::decals {

inline Color Ink(uint32_t hex) { return Color::Hex(hex); }
inline const Color inkBlack = Ink(0x121316), inkWhite = Ink(0xF4F2EC), inkSilver = Ink(0xA8AEB6), inkGold = Ink(0xE8B23A);

void FillAll(DecalPainting& decal, const Paint& paint);
Paint FromNoseToTail(const DecalPainting& decal, Color nose, Color tail);
Path Mirrored(Path shape);  // swaps left and right

// A flame or a feather: from its root to its tip, bent on the way.
struct Tongue {
  Vector2 root;
  Vector2 tip;
  float width;
  float bend;  // how far its middle lies beside the line from root to tip
};
Path PathOf(const Tongue& tongue, float outset = 0);
Tongue Mirrored(const Tongue& tongue);
// Tongues are painted in several layers: `outset` is how far one stands out beyond the tongue's own outline (m; negative: inside).
struct Layer {
  float outset;
  Color ink;
};
void PaintTongues(
    const DecalFace& face, const std::vector<Tongue>& tongues, const std::vector<Layer>& layers);  // lowest layer first

// Paints waves as printed on cloth, or scales: rows of discs, each over the one behind.
void PaintWaves(const DecalFace& face, Vector2 low, Vector2 high, float radius, Color ink, Color line);

}  // namespace content::decals
