#pragma once
#include "engine/core/Mesh.h"

namespace engine {

// Functions that prepare a Mesh for drawing.

// Adds a copy of a mesh to another one. Call to.Changed() once all copies are added. The transform mustn't mirror the mesh.
void Append(Mesh& to, const Mesh& from, const Matrix4& transform);

// Adds coarser copies (levels of detail) for drawing at a distance. Unlike those of Mesh::AddLods, their vertices are only kept on
// the graphics card. Does nothing without a display.
void AddLods(Mesh& mesh);
// Like AddLods, but in another thread: until the LODs are ready, the mesh itself is drawn. In tests and scripted runs
// (Clock::isRealTime is false), they are made at once.
void AddLodsLater(Mesh& mesh);

// From now on, `mesh` casts a shadow with a simplified shape of `source`: details below 12 cm are lost.
void SetShadowShape(Mesh& mesh, const Mesh& source);

// Frees the vertices in memory once they are on the card, or at once without a display. They can't be read afterwards.
void KeepOnGpuOnly(Mesh& mesh);
void UploadNow(Mesh& mesh);               // uploads it now instead of when it is first visible
size_t CountTriangles(const Mesh& mesh);  // also works after KeepOnGpuOnly

}  // namespace engine
