#pragma once
#include "engine/core/Mesh.h"

namespace engine {

void Append(Mesh& to, const Mesh& from, const Matrix4& place);  // call to.Changed() after the last one

// Adds coarser copies for drawing at a distance, unless nothing is drawn at all.
void AddFarCopies(Mesh& mesh);
// in another thread: until they are ready, the mesh itself is drawn. Frames of fixed length wait for them
void AddFarCopiesLater(Mesh& mesh);

// `mesh` casts the shadow of all of `whole`, in the resolution of the shadow map.
void ThrowShadowOf(Mesh& mesh, const Mesh& whole);

// Frees the vertices in memory once they are on the card, or at once if nothing is drawn. They can't be read afterwards.
void OnlyDrawn(Mesh& mesh);
void PutOnCard(Mesh& mesh);               // uploads it now instead of when it is first visible
size_t CountTriangles(const Mesh& mesh);  // also after OnlyDrawn

}  // namespace engine
