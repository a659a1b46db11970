#include "content/tracks/Bands.h"

namespace content {

// Adds the two vertices of a row.
static void AddRow(
    MeshBuilder& builder, float z, const RoadLine& left, const RoadLine& right, const Brush& brush, const BandDetail& detail) {
  const Vector3 leftCorner = left(z), rightCorner = right(z);
  const Vector3 across = rightCorner - leftCorner;
  const Vector3 along = (left(z + 1) + right(z + 1)) - (left(z - 1) + right(z - 1));  // mean direction of both lines
  const Vector3 normal = Normalized(Cross(along, across));
  const uint32_t color = Color::Hex(brush.color).Packed();
  const Vector4 leftDetail = detail ? detail(z, /*isOnRightLine=*/false) : Vector4(0, z, brush.detailZ, brush.detailW);
  const Vector4 rightDetail =
      detail ? detail(z, /*isOnRightLine=*/true) : Vector4(Magnitude(across), z, brush.detailZ, brush.detailW);
  builder.AddVertex(leftCorner, normal, color, leftDetail, brush.surface);
  builder.AddVertex(rightCorner, normal, color, rightDetail, brush.surface);
}

void AddBand(Mesh& mesh, const Course& course, const RoadLine& left, const RoadLine& right, const Brush& brush, float from,
    float to, const BandDetail& detail) {
  MeshBuilder builder(mesh);
  const uint32_t firstVertex = uint32_t(mesh.vertices.size());
  for (float z : course.rows)
    if (z >= from && z <= to) AddRow(builder, z, left, right, brush, detail);

  // Two triangles between each row and the next one
  for (uint32_t row = firstVertex; row + 3 < mesh.vertices.size(); row += 2) {
    const uint32_t nearLeft = row, nearRight = row + 1, farLeft = row + 2, farRight = row + 3;
    for (uint32_t corner : {nearLeft, farLeft, farRight, nearLeft, farRight, nearRight}) mesh.triangles.push_back(corner);
  }
}

void AddBandOnSide(Mesh& mesh, const Course& course, float side, const RoadLine& inner, const RoadLine& outer, const Brush& brush,
    float from, float to, const BandDetail& detail) {
  if (side > 0) AddBand(mesh, course, inner, outer, brush, from, to, detail);
  else AddBand(mesh, course, outer, inner, brush, from, to, detail);
}

}  // namespace content
