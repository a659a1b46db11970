#pragma once
#include <cstdint>
#include <initializer_list>
#include "content/tracks/Brush.h"
#include "content/tracks/Dice.h"

namespace content {

inline constexpr float fullTurn = 2 * Pi;  // radians

enum class Ends { Open, Closed };

// A cross-section of an aircraft's hull, for MeshBuilder::Hull. Lengths are in m.
struct HullSection {
  float z;
  float y;  // height of its middle
  float width;
  float height;
  uint32_t color;          // colour of the surface between the previous section and this one
  float roundness = .55f;  // 1 is an ellipse, smaller values are boxier
};

// Adds simple solids to a mesh. Lengths are in m: x to the right, y up, z forward. A face is visible from the side on which its
// corners run clockwise. Functions with a parameter `seed` add irregular shapes; each seed gives a different shape.
class MeshBuilder {
 public:
  // In Static meshes, solids only have an underside if they are high above the ground. In Moving meshes, they always have an
  // underside.
  enum class Kind { Static, Moving };
  explicit MeshBuilder(Mesh& target, Kind kind = Kind::Static) : mesh(&target), kind(kind) {}

  // ---- position in the mesh
  // Sets the place in the mesh that is the origin of all solids from now on. yaw: radians, clockwise from above
  void SetOrigin(const Vector3& position, float yaw = 0);
  float Yaw() const;
  Vector3 ToMeshSpace(const Vector3& local) const;
  Vector3 DirectionToMeshSpace(const Vector3& local) const { return ToMeshSpace(local) - origin; }

  // ---- faces. For surfaces with a direction, such as signs, the first corner of a quad is the lower left one.
  void Quad(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush);
  // Adds a quad that is visible from both sides.
  void Sheet(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush);
  void Triangle(const Vector3& a, const Vector3& b, const Vector3& c, const Brush& brush);

  // ---- upright solids, which are darker at their foot. base: the middle of their underside
  void Box(const Vector3& base, const Vector3& size, const Brush& side, const Brush& top);
  void Box(const Vector3& base, const Vector3& size, const Brush& all) { Box(base, size, all, all); }
  // A round column. Closed ends add a face at the top and, in Moving meshes, also one at the bottom.
  void Column(const Vector3& base, float bottomRadius, float topRadius, float height, int sides, const Brush& brush,
      Ends ends = Ends::Closed);

  // ---- solids in any direction, without the darker foot
  void Beam(const Vector3& from, const Vector3& to, float thickness, const Brush& brush);  // square, without faces at its ends
  void Pipe(const Vector3& from, const Vector3& to, float radius, int sides, const Brush& brush, Ends ends = Ends::Open);

  // ---- irregular and curved forms, in MeshBuilderForms.cpp. base: the middle of their underside
  void Rock(const Vector3& base, const Vector3& size, uint32_t seed, const Brush& brush);
  void Peak(const Vector3& base, const Vector3& size, uint32_t seed, const Brush& rock, const Brush& snow);  // a ridged mountain
  struct PuffDetail {
    int sides = 10;
    int rings = 6;
  };
  // A round lump, of steam or leaves.
  void Puff(const Vector3& center, const Vector3& size, uint32_t seed, const Brush& brush, PuffDetail detail);
  void Puff(const Vector3& center, const Vector3& size, uint32_t seed, const Brush& brush) { Puff(center, size, seed, brush, {}); }
  // A smooth skin through all cross-sections, from nose to tail.
  void Hull(std::initializer_list<HullSection> sections);

  // ---- other shapes
  // Adds a vertex without any face, and returns its index. position, normal: in the mesh's space; color: as VertexColor returns it
  uint32_t AddVertex(const Vector3& position, const Vector3& normal, uint32_t color, const Vector4& detail, Surface surface);
  Mesh& Target() { return *mesh; }

 private:
  // Adds a rectangle. Its corners run clockwise from the lower left one. bottomShade: factor on the colour of the lower edge
  void Face(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush, float bottomShade);
  // Adds the faces between the two ends of a round solid. first: index of its first vertex; from there on, vertices at the first
  // and at the second end alternate. winding: direction in which those at the first end follow each other, seen from outside
  enum class Winding { Clockwise, Counterclockwise };
  void JoinEnds(uint32_t first, int sides, Winding winding);

  Mesh* mesh;
  Kind kind;
  Vector3 origin{0};
  float sineOfYaw = 0;
  float cosineOfYaw = 1;
};

}  // namespace content
