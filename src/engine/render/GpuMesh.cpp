/*
 * Copies a mesh to the graphics card as a vertex buffer and an index buffer, with the triangles
 * grouped by part and surface so that each group is one contiguous range. Upload creates the
 * buffers if there are none, sorts the indices, sends both arrays and records the mesh's version;
 * until that version changes, further calls return early. The vertices keep their order, since
 * regrouping touches the indices alone.
 */
#include "engine/render/GpuMesh.h"
#include <epoxy/gl.h>
#include <cstddef>
#include "engine/core/Mesh.h"

namespace engine {

// ---- sorting

static int SurfaceOf(const Vertex& vertex) { return int(vertex.surface + .5f); }

// Appends the vertex indices of those triangles that have this surface. from, to: range in mesh.triangles
static void AppendTriangles(const Mesh& mesh, size_t from, size_t to, int surface, std::vector<uint32_t>& indices) {
  // An incomplete triangle at the end is left out: from 0 to 7, the triangles at 0 and 3 are taken
  // and index 6 is ignored.
  for (size_t i = from; i + 2 < to; i += 3) {
    const uint32_t* triangle = &mesh.triangles[i];
    // The first vertex decides for the whole triangle.
    if (SurfaceOf(mesh.vertices[*triangle]) == surface) indices.insert(indices.end(), triangle, triangle + 3);
  }
}

struct SortedTriangles {
  std::vector<uint32_t> indices;  // three vertex indices for each triangle
  std::vector<GpuMesh::Range> ranges;
};

// Sorts the triangles by part and surface.
static SortedTriangles SortBySurface(const Mesh& mesh) {
  SortedTriangles sorted;
  sorted.indices.reserve(mesh.triangles.size());
  // With submeshStarts {6, 12} and 18 indices there are three parts: 0 to 6, 6 to 12 and 12 to 18.
  const size_t partCount = mesh.submeshStarts.size() + 1;  // submeshStarts omits the first part, which begins at 0
  for (size_t part = 0; part < partCount; ++part) {
    const size_t from = part > 0 ? mesh.submeshStarts[part - 1] : 0;
    const size_t to = part + 1 < partCount ? mesh.submeshStarts[part] : mesh.triangles.size();
    for (int surface = 0; surface < surfaceCount; ++surface) {
      const size_t first = sorted.indices.size();
      AppendTriangles(mesh, from, to, surface, sorted.indices);
      const size_t count = sorted.indices.size() - first;
      // Empty groups get no range, so a range has to be found by its part and surface, not by its
      // position in the list.
      if (count) sorted.ranges.push_back({.part = int(part), .surface = surface, .first = int(first), .count = int(count)});
    }
  }
  return sorted;
}

// ---- uploading

static void SetAttribute(unsigned location, int count, GLenum type, size_t offset) {
  glEnableVertexAttribArray(location);
  const bool isNormalized = type == GL_UNSIGNED_BYTE;  // bytes become numbers from 0 to 1
  glVertexAttribPointer(location, count, type, isNormalized, sizeof(Vertex), reinterpret_cast<void*>(offset));
}

static void CreateBuffers(GpuMesh& gpuMesh) {
  gpuMesh.vertexArray = GlObject(GlObject::VertexArray);
  gpuMesh.vertexBuffer = GlObject(GlObject::Buffer);
  gpuMesh.indexBuffer = GlObject(GlObject::Buffer);
  glBindVertexArray(gpuMesh.vertexArray);
  // glVertexAttribPointer stores the buffer that is bound at that moment in the bound vertex
  // array, so both have to be bound before the attributes are set.
  glBindBuffer(GL_ARRAY_BUFFER, gpuMesh.vertexBuffer);
  // The locations are those in surface.vert, which has no input 5.
  SetAttribute(0, 3, GL_FLOAT, offsetof(Vertex, position));
  SetAttribute(1, 3, GL_FLOAT, offsetof(Vertex, normal));
  SetAttribute(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color));
  SetAttribute(3, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, light));
  SetAttribute(4, 4, GL_FLOAT, offsetof(Vertex, detail));
  SetAttribute(6, 2, GL_FLOAT, offsetof(Vertex, uv));
}

GpuMesh& Upload(Mesh& mesh) {
  if (!mesh.gpuCopy) mesh.gpuCopy = std::make_shared<GpuMesh>();
  GpuMesh& gpuMesh = *mesh.gpuCopy;
  // The vertex array converts to 0 once its context is lost, which leads to new buffers even if
  // the version is unchanged.
  const bool hasBuffers = gpuMesh.vertexArray;
  if (hasBuffers && gpuMesh.uploadedVersion == mesh.version) return gpuMesh;
  if (!hasBuffers) CreateBuffers(gpuMesh);

  SortedTriangles sorted = SortBySurface(mesh);
  glBindVertexArray(gpuMesh.vertexArray);
  glBindBuffer(GL_ARRAY_BUFFER, gpuMesh.vertexBuffer);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mesh.vertices.size() * sizeof(Vertex)), mesh.vertices.data(), GL_STATIC_DRAW);
  // The vertex array remembers this binding, so it has to be bound first; otherwise the index
  // buffer would be attached to another one.
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, gpuMesh.indexBuffer);
  glBufferData(
      GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(sorted.indices.size() * sizeof(uint32_t)), sorted.indices.data(), GL_STATIC_DRAW);

  gpuMesh.indexCount = int(sorted.indices.size());
  gpuMesh.ranges = std::move(sorted.ranges);
  gpuMesh.uploadedVersion = mesh.version;
  // glBufferData has copied the arrays by now. Freeing them leaves mesh.version as it is, so the
  // next Upload returns early instead of sending empty arrays.
  if (gpuMesh.isOnlyCopy) FreeVertices(mesh);
  return gpuMesh;
}

bool IsEmpty(const Mesh& mesh) {
  // A mesh whose vertices were freed has no triangles in memory, but its index count still shows
  // that it can be drawn.
  const bool isOnCard = mesh.gpuCopy && mesh.gpuCopy->indexCount > 0;
  return mesh.triangles.empty() && !isOnCard;
}

void FreeVertices(Mesh& mesh) {
  // Assigning {} or calling clear() would keep the memory.
  mesh.vertices = std::vector<Vertex>();
  mesh.triangles = std::vector<uint32_t>();
}

}  // namespace engine
