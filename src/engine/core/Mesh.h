#pragma once
#include <memory>
#include <string>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"
#include "engine/core/Object.h"

namespace engine {

// What a face is made of. The surface shader draws the fine detail of each (lines, windows, ribs) from `Vertex::detail`,
// filtered, so that nothing thin has to be a triangle. Lengths in metres on the face.
ENUM(Surface,
    Plain,   // across, up, width and height of the face: its edges catch the light
    Road,    // right of the centre line, along, half the width, arrows (-1 left, 1 right)
    Kerb,    // across, along, strength of the two colours from 0 to 1
    Facade,  // across, up, seed, share of lit windows
    Ribbed,  // across, up
    Glow,    // shines by itself; third value 2: only in the dark
    Ground,  // mottled by place
    Water,
    Strata,  // layered rock
    Snow,
    Concrete,  // across, along: joints and stains
    Sign,      // across, up, width and height of the face: a road sign
    Hazard,    // across, up, 1 on an edge that one drives along: yellow and black
    Chevron,   // across, up, width, height with the side that the arrows point to
    Track,     // as Road, with ruts instead of lines: gravel, dirt, ice
    Leaves,    // light goes round them
    Bank,      // up, along: a river's, of concrete, with what water left there
    Car,       // clear coat, share of metal, roughness, height above the ground
    Shop       // across, up, seed, trade of the whole house or 0: its ground floor
)
inline constexpr int surfaceCount = int(Surface::Shop) + 1;

struct Vertex {
  Vector3 position{0}, normal{0, 1, 0};  // metres
  Vector2 uv{0};
  uint32_t colour = 0xFFFFFFFF;  // sRGB, red in the lowest byte
  uint32_t light = 0xFF000000;   // of near lamps; highest byte: how much sky is seen
  Vector4 detail{0};             // see Surface
  float surface = 0;
};

// Triangles, clockwise seen from the front. What is drawn, and what colliders of meshes are made of.
class Mesh : public Object {
 public:
  std::string name;
  std::vector<Vertex> vertices;
  std::vector<uint32_t> triangles;  // three indices each
  std::vector<uint32_t> parts;      // where the triangles of the second, third ... material begin in the list

  Bounds bounds;  // of the vertices, when Changed was last called
  uint32_t version = 0;
  void Changed();                         // after vertices or triangles were written
  void Weld();                            // equal vertices become one
  Owned<Mesh> Coarser(float step) const;  // its shape alone in steps of so many metres; what is thinner goes
  Owned<Mesh> shadow;                     // throws its shadow in its place, if there is one
  bool isGround = false;                  // nothing lies below what the sun sees of it: that throws no shadow
  // Copies in coarser steps, each with the next: drawn in its place from where their steps are too small to see.
  // Steps in metres, growing; as they are, for a car: with .05 the player's own would lose the posts of its wing in each boost.
  void AddFarCopies(std::initializer_list<float> steps = {.025f, .08f, .2f, .5f});
  Owned<Mesh> farCopy;
  float step = 0;  // of a far copy

  std::shared_ptr<struct MeshOnCard> onCard;  // the drawing layer's copy; not for others

 private:
  Owned<Mesh> Stepped(float step, bool keepsLook) const;
};

}  // namespace engine
