#pragma once
#include <cstdint>
#include <vector>
#include "engine/render/GpuObjects.h"

namespace engine {

class Mesh;

// A mesh's copy on the graphics card. Triangles are sorted by surface, since each kind of surface has its own shader variant.
struct GpuMesh {
  struct Range {
    int part;     // index of the material
    int surface;  // its Surface, as a number
    int first;    // position in the buffer of vertex indices
    int count;    // number of vertex indices
  };
  GlObject vertexArray;
  GlObject vertexBuffer;
  GlObject indexBuffer;
  std::vector<Range> ranges;
  int indexCount = 0;
  uint32_t uploadedVersion = 0;  // Mesh::version of the uploaded triangles
  bool isOnlyCopy = false;       // the vertices in memory are freed once they are on the card
};

GpuMesh& Upload(Mesh& mesh);     // uploads the mesh if it has changed
bool IsEmpty(const Mesh& mesh);  // true if it has no triangles, neither in memory nor on the card
void FreeVertices(Mesh& mesh);   // frees the vertices in memory; for meshes that are on the card, or if nothing is drawn

}  // namespace engine
