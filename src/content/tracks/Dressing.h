#pragma once
#include "content/tracks/Pieces.h"

class GenericEventNode;
namespace engine {
class BoxCollider;
}

namespace content {

// a trigger across the whole road; m
Ref<engine::BoxCollider> AddGate(SceneObject& parent, const char* name, Vector3 place, float along);

// Puts things onto a finished track piece. What it makes is a template of its own, in the space of the piece; resources of the
// piece name it. Places are metres along z, and to the right of the middle.
class Dressing {
 public:
  explicit Dressing(const std::string& path);  // "Track/KIND/trackPiece_LA_RVR_bendLeft_B"

 protected:
  // degrees, from the road's direction
  Ref<SceneObject> Put(const std::string& resource, float z, float d, float h = 0, float turn = 0);
  void Pile(const std::string& thing, float z, float side, int wide, int high);  // of loose things; side: -1 left, 1 right
  void AlignToGround();                                                          // all that has a GroundAlign
  void JoinMarked();  // what stands below a MeshCombineParent, if its parts are CombinableObjects or plain
  Ref<engine::BoxCollider> AddGate(const char* name, float z, float along);
  Ref<GenericEventNode> AddEvent(float z);  // as the player comes there, once; the caller says what

  const std::string pieceName;
  const Piece& piece;
  Owned<SceneObject> root;
  Dice dice;  // always the same for a piece and a kind
};

// For a ResourceMaker: makes what an operation of such a class does.
template <class D, class... A> auto Dress(Owned<SceneObject> (D::*make)(A...), std::type_identity_t<A>... with) {
  return [=](const std::string& path) { return (D(path).*make)(with...); };
}

}  // namespace content
