#pragma once
#include "engine/core/Mesh.h"

namespace engine {

void Append(Mesh& to, const Mesh& from, const Matrix4& place);  // `to` is Changed when all is there

// Coarser copies for what is drawn far away; none where nothing is drawn at all.
void AddFarCopies(Mesh& mesh);
void AddFarCopiesLater(Mesh& mesh);  // beside the game: until they are there, the mesh itself is drawn. Driven frames wait for it

// Throws the shadow of all that is in `whole`, as fine as the shadow map shows.
void ThrowShadowOf(Mesh& mesh, const Mesh& whole);

// Nobody reads its vertices any more: their memory is given back once the card has them, and at once where nothing is drawn.
void OnlyDrawn(Mesh& mesh);
void PutOnCard(Mesh& mesh);               // now, and not when it first comes into sight
size_t CountTriangles(const Mesh& mesh);  // of such a one, too

}  // namespace engine
