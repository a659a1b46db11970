/*
 * Makes loose pieces of wreckage: AddDebrisPiece draws a mesh, attaches it to the debris object
 * and places it, then leaves collider and rigid body to AddDebrisPhysics.
 */
#include "content/race/WreckPieces.h"
#include "content/cars/ModelPieces.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"

namespace content {

void AddDebrisPhysics(SceneObject& piece, Vector3 size) {
  piece.Add<BoxCollider>()->SetSize(size);
  const Ref<RigidBody> body = piece.Add<RigidBody>();
  body->SetMass(.2f);  // t; light, so that the piece flies far
  body->SetMaxAngularVelocity(12);
  body->SetInterpolated(true);
}

Ref<SceneObject> AddDebrisPiece(
    SceneObject& debris, const char* name, Vector3 position, Vector3 size, const std::function<void(MeshBuilder&)>& build) {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  // Must come before the mesh is moved away below. It draws around the piece's own origin, since
  // position is applied to the object.
  build(builder);
  const Ref<SceneObject> piece = AddPiece(debris, name, std::move(mesh))->object;
  piece->Transform()->SetLocalPosition(position);
  AddDebrisPhysics(*piece, size);
  return piece;
}

}  // namespace content
