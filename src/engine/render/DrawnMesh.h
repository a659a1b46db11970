#pragma once
#include "engine/core/Mesh.h"

namespace engine {

// Adds a copy of a mesh to another one. Call to.Changed() after the last one.
void Append(Mesh& to, const Mesh& from, const Matrix4& transform);

// Adds coarser copies (levels of detail) for drawing at a distance, whose vertices are only kept on the graphics card. Does nothing
// without a display.
void AddLods(Mesh& mesh);
// Like AddLods, but in another thread: until the LODs are ready, the mesh itself is drawn. Frames of fixed length wait for them.
void AddLodsLater(Mesh& mesh);

// From now on, `mesh` casts a shadow with the shape of `source`, in the resolution of the shadow map.
void SetShadowShape(Mesh& mesh, const Mesh& source);

// Frees the vertices in memory once they are on the card, or at once without a display. They can't be read afterwards.
void KeepOnGpuOnly(Mesh& mesh);
void UploadNow(Mesh& mesh);               // uploads it now instead of when it is first visible
size_t CountTriangles(const Mesh& mesh);  // also works after KeepOnGpuOnly

}  // namespace engine
