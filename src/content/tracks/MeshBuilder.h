#pragma once
#include <cstdint>
#include <initializer_list>
#include "engine/core/Mesh.h"
#include "engine/core/Random.h"

namespace content {

using namespace engine;

// Colour 0xRRGGBB and material of a face.
struct Brush {
  uint32_t color;
  Surface surface = Surface::Plain;
  // Third and fourth value of Vertex::detail, where the face doesn't set them itself; see Surface. Of a sign, c selects the text.
  float c = 0;
  float d = 0;
};

uint32_t Shade(uint32_t color, float factor);
uint32_t Mix(uint32_t from, uint32_t to, float weight);
Vector3 LinearLight(uint32_t color);
uint32_t VertexColor(uint32_t color, float factor);  // shaded, and packed for Vertex::color
// Returns Vertex::detail. Lacquer is the same all over a face; other surfaces need the vertex's position on the face.
Vector4 VertexDetail(const Brush& brush, const Vector4& facePosition);

class Dice : public RandomGenerator {
 public:
  using RandomGenerator::RandomGenerator;
  float Between(float low, float high) { return Range(low, high); }
  int Pick(int count) { return Range(0, count); }
  template <class T, size_t count> const T& OneOf(const T (&choices)[count]) { return choices[Pick(int(count))]; }
  bool Chance(float probability) { return Value() < probability; }
};

// Smooth noise from -1 to 1, with features about one unit wide.
float Noise(float x, float y, uint32_t seed);

// Gives stone and snow flat faces, each with its own light.
void BreakFacets(Mesh& mesh);

// A cross-section of an aircraft. roundness: 1 is an ellipse, smaller values are boxier.
struct HullSection {
  float z;
  float y;
  float width;
  float height;
  uint32_t color;
  float roundness = .55f;
};

enum class Ends { Open, Closed };

// Adds simple solids to a mesh, in a movable frame (y up, z forward, standing on y = 0).
class MeshBuilder {
 public:
  // Static: without an underside unless it hangs high. Moving: with an underside.
  enum class Kind { Static, Moving };
  explicit MeshBuilder(Mesh& target, Kind kind = Kind::Static) : mesh(&target), kind(kind) {}

  void SetOrigin(const Vector3& origin, float yaw = 0);  // radians, clockwise from above
  void Quad(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush);
  void Triangle(const Vector3& a, const Vector3& b, const Vector3& c, const Brush& brush);
  void Box(const Vector3& base, const Vector3& size, const Brush& side, const Brush& top);
  void Box(const Vector3& base, const Vector3& size, const Brush& all) { Box(base, size, all, all); }
  void Beam(const Vector3& from, const Vector3& to, float thickness, const Brush& brush);
  // Columns with closed ends have a face at the top, and those of moving things also one at the bottom.
  void Column(const Vector3& base, float bottomRadius, float topRadius, float height, int sides, const Brush& brush,
      Ends ends = Ends::Closed);
  void Pipe(const Vector3& from, const Vector3& to, float radius, int sides, const Brush& brush, Ends ends = Ends::Open);
  void Rock(const Vector3& base, const Vector3& size, uint32_t seed, const Brush& brush);
  struct Facets {
    int sides = 10;
    int rings = 6;
  };
  // A round lump, of steam or leaves.
  void Puff(const Vector3& centre, const Vector3& size, uint32_t seed, const Brush& brush, Facets facets);
  void Puff(const Vector3& centre, const Vector3& size, uint32_t seed, const Brush& brush) { Puff(centre, size, seed, brush, {}); }
  void Peak(const Vector3& base, const Vector3& size, uint32_t seed, const Brush& rock, const Brush& snow);
  void Hull(std::initializer_list<HullSection> sections);  // a smooth skin through all sections, from nose to tail

  uint32_t Add(const Vector3& position, const Vector3& normal, uint32_t color, const Vector4& detail, Surface surface);
  Mesh& Target() { return *mesh; }
  Vector3 ToMeshSpace(const Vector3& local) const;
  float Yaw() const;

 private:
  // Adds a rectangle with its lower edge from a to d. bottomShade: factor on the colour of that edge
  void Face(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush, float bottomShade);

  Mesh* mesh;
  Kind kind;
  Vector3 origin{0};
  float sine = 0;
  float cosine = 1;
};

}  // namespace content
