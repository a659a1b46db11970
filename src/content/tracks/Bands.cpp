#include "content/tracks/Bands.h"

namespace content {

void AddBand(Mesh& mesh, const Course& course, const RoadLine& left, const RoadLine& right, const Brush& brush, float from,
    float to, const BandDetail& detail) {
  MeshBuilder builder(mesh);
  const uint32_t color = Color::Hex(brush.color).Packed();
  bool isFirst = true;
  for (float z : course.rows) {
    if (z < from || z > to) continue;
    const Vector3 a = left(z), b = right(z);
    const Vector3 along = (left(z + 1) + right(z + 1)) - (left(z - 1) + right(z - 1));  // mean direction of both lines
    const Vector3 normal = Normalized(Cross(along, b - a));
    const float width = Magnitude(b - a);
    const Vector4 leftDetail = detail ? detail(z, /*isRight=*/false) : Vector4(0, z, brush.c, brush.d);
    const Vector4 rightDetail = detail ? detail(z, /*isRight=*/true) : Vector4(width, z, brush.c, brush.d);
    const uint32_t leftVertex = builder.AddVertex(a, normal, color, leftDetail, brush.surface);
    const uint32_t rightVertex = builder.AddVertex(b, normal, color, rightDetail, brush.surface);
    if (!isFirst) {
      const uint32_t previousLeft = leftVertex - 2, previousRight = leftVertex - 1;
      for (uint32_t i : {previousLeft, leftVertex, rightVertex, previousLeft, rightVertex, previousRight})
        mesh.triangles.push_back(i);
    }
    isFirst = false;
  }
}

void AddBandOnSide(Mesh& mesh, const Course& course, float side, const RoadLine& inner, const RoadLine& outer, const Brush& brush,
    float from, float to, const BandDetail& detail) {
  if (side > 0) AddBand(mesh, course, inner, outer, brush, from, to, detail);
  else AddBand(mesh, course, outer, inner, brush, from, to, detail);
}

}  // namespace content
