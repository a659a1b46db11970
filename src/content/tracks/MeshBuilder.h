#pragma once
#include <cstdint>
#include <initializer_list>
#include "content/tracks/Brush.h"
#include "content/tracks/Dice.h"

namespace content {

inline constexpr float fullTurn = 2 * Pi;  // radians

// Gives stone and snow flat faces, each with its own light. Call this after all faces have been added.
void BreakFacets(Mesh& mesh);

enum class Ends { Open, Closed };

// A cross-section of an aircraft's hull, in m.
struct HullSection {
  float z;
  float y;  // height of its middle
  float width;
  float height;
  uint32_t color;          // colour of the surface between the previous section and this one
  float roundness = .55f;  // 1 is an ellipse, smaller values are boxier
};

// Adds simple solids to a mesh. Measures are in m: x to the right, y up, z forward. A face is visible from the side on which its
// corners run clockwise. Wherever there is a parameter `seed`, each value gives another irregular shape.
class MeshBuilder {
 public:
  // In Static meshes, solids only have an underside if they are high above the ground. In Moving meshes, they always have an
  // underside.
  enum class Kind { Static, Moving };
  explicit MeshBuilder(Mesh& target, Kind kind = Kind::Static) : mesh(&target), kind(kind) {}

  // Sets the place in the mesh that is the origin of all solids from now on. yaw: radians, clockwise from above
  void SetOrigin(const Vector3& origin, float yaw = 0);
  Vector3 ToMeshSpace(const Vector3& local) const;
  Vector3 DirectionToMeshSpace(const Vector3& local) const { return ToMeshSpace(local) - origin; }
  float Yaw() const;

  // Faces. For surfaces with a direction, such as signs, the first corner of a quad is the lower left one.
  void Quad(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush);
  // Adds a quad that is visible from both sides.
  void Sheet(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush);
  void Triangle(const Vector3& a, const Vector3& b, const Vector3& c, const Brush& brush);

  // Upright solids, which are darker at their foot. base: the middle of their underside
  void Box(const Vector3& base, const Vector3& size, const Brush& side, const Brush& top);
  void Box(const Vector3& base, const Vector3& size, const Brush& all) { Box(base, size, all, all); }
  // A round column. Closed ends add a face at the top and, for objects that move, also one at the bottom.
  void Column(const Vector3& base, float bottomRadius, float topRadius, float height, int sides, const Brush& brush,
      Ends ends = Ends::Closed);

  // Solids in any direction, without the darker foot: a square beam without ends, and a round pipe
  void Beam(const Vector3& from, const Vector3& to, float thickness, const Brush& brush);
  void Pipe(const Vector3& from, const Vector3& to, float radius, int sides, const Brush& brush, Ends ends = Ends::Open);

  // Irregular forms
  void Rock(const Vector3& base, const Vector3& size, uint32_t seed, const Brush& brush);
  // A ridged mountain with snow on top.
  void Peak(const Vector3& base, const Vector3& size, uint32_t seed, const Brush& rock, const Brush& snow);
  // A round lump, of steam or leaves.
  struct PuffDetail {
    int sides = 10;
    int rings = 6;
  };
  void Puff(const Vector3& center, const Vector3& size, uint32_t seed, const Brush& brush, PuffDetail detail);
  void Puff(const Vector3& center, const Vector3& size, uint32_t seed, const Brush& brush) { Puff(center, size, seed, brush, {}); }
  void Hull(std::initializer_list<HullSection> sections);  // a smooth skin through all sections, from nose to tail

  // Adds a single vertex, for other shapes. position, normal: in the mesh's space; color: as VertexColor returns it
  uint32_t Add(const Vector3& position, const Vector3& normal, uint32_t color, const Vector4& detail, Surface surface);
  Mesh& Target() { return *mesh; }

 private:
  // Adds a rectangle. Its corners run clockwise from the lower left one. bottomShade: factor on the colour of the lower edge
  void Face(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush, float bottomShade);

  Mesh* mesh;
  Kind kind;
  Vector3 origin{0};
  float sine = 0;
  float cosine = 1;
};

}  // namespace content
