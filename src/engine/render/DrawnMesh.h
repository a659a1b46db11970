#pragma once
#include "engine/core/Mesh.h"

namespace engine {

// Functions that prepare meshes for drawing: they combine meshes, add levels of detail and shadow shapes, and free memory.

// Adds a copy of `from` to `to`. The new triangles get the last material of `to`. Call to.Changed() once all copies are added. The
// transform mustn't mirror the mesh or scale it unevenly, since the normals would be wrong.
void Append(Mesh& to, const Mesh& from, const Matrix4& transform);

// Adds coarser copies (levels of detail) for drawing at a distance. Like mesh.AddLods(), but for meshes that are only drawn: the
// vertices of these copies are freed once they are on the graphics card. Does nothing without a display.
void AddLods(Mesh& mesh);

// Like AddLods, but in another thread: until the LODs are ready, the mesh itself is drawn. In tests and scripted runs
// (Clock::isRealTime is false), they are made at once.
void AddLodsLater(Mesh& mesh);

// Sets the shape of the shadow that `mesh` casts: a simplified shape of `source`, without details below 12 cm.
void SetShadowShape(Mesh& mesh, const Mesh& source);

// Frees the mesh's vertices in memory as soon as the graphics card has them; without a display, at once. After that, mesh.vertices
// is empty.
void KeepOnGpuOnly(Mesh& mesh);

void UploadNow(Mesh& mesh);               // uploads the mesh and its LODs now instead of when they are first visible
size_t CountTriangles(const Mesh& mesh);  // also works after KeepOnGpuOnly

}  // namespace engine
