#pragma once
#include <cstdint>
#include "engine/core/Mesh.h"

namespace content {

using namespace engine;  // everything in content/tracks is made of the engine's meshes, vectors and objects

// ---- colours, as 0xRRGGBB

uint32_t Shade(uint32_t color, float factor);            // factor: below 1 darker, above 1 brighter
uint32_t Mix(uint32_t from, uint32_t to, float weight);  // weight: 0 to 1, of `to`
uint32_t VertexColor(uint32_t color, float factor);      // shaded, and packed for Vertex::color
Vector3 LinearLight(uint32_t color);                     // red, green and blue of a lamp with this colour, 0 to 1

// ---- brushes

// Colour and material of a face.
struct Brush {
  uint32_t color;
  Surface surface = Surface::Plain;
  // The last two values of Vertex::detail. Their meaning depends on the surface: see Surface. The functions below name it.
  float detailZ = 0;
  float detailW = 0;

  struct FacadeLook {
    float style;       // up to .5 glass, above it stone; each value draws other windows
    float litWindows;  // share of the windows, 0 to 1
  };
  static Brush Facade(uint32_t color, const FacadeLook& look) { return {color, Surface::Facade, look.style, look.litWindows}; }

  enum class Trade { Mixed, Shops, Bars, Lobbies, Garages };
  struct ShopLook {
    float seed;  // selects windows and goods
    Trade trade = Trade::Mixed;
  };
  static Brush Shop(uint32_t color, const ShopLook& look);  // a ground floor with windows

  struct LacquerLook {
    float roughness;   // 0 to 1
    float height = 2;  // height above the ground in m, since the paint reflects the ground
  };
  static Brush Lacquer(uint32_t color, const LacquerLook& look) { return {color, Surface::Car, look.roughness, look.height}; }

  // Cloth, leaves or steam. share: how much of the light shines through, from 0 to 1
  static Brush Translucent(uint32_t color, float share) { return {color, Surface::Leaves, share}; }
  static Brush HazardEdge(uint32_t color) { return {color, Surface::Hazard, 1}; }             // striped, along the road
  static Brush Chevron(float side) { return {0xFFD21E, Surface::Chevron, 0, side}; }          // arrows; side: 1 right, -1 left
  static Brush GlowAtNight(uint32_t color) { return {color, Surface::Glow, /*detailZ=*/2}; }  // a lamp that is off by day
};

// Returns Vertex::detail of a corner. Lacquer has the same values everywhere: coat, metal, roughness and height. For all other
// surfaces, returns `ofCorner`, which the caller calculates.
Vector4 VertexDetail(const Brush& brush, const Vector4& ofCorner);

}  // namespace content
