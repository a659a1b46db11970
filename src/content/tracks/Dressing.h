#pragma once
#include <string>
#include "content/tracks/PieceModel.h"

class GenericEventNode;
namespace engine {
class BoxCollider;
}

namespace content {

// Adds a trigger across the whole road. length: m along the road
Ref<engine::BoxCollider> AddTriggerAcross(SceneObject& parent, const char* name, Vector3 position, float length);
// Makes a trigger fire once, when the player gets there, in races with any StoryID. The caller sets what happens.
Ref<GenericEventNode> AddPlayerEvent(SceneObject& trigger);

// Base class for makers that put objects onto a finished track piece. The result is a template of its own, such as
// "Track/crowd/trackPiece_LA_RVR_bendLeft_B", in the space of that piece. The piece's own template refers to it by this path, so it
// is only made for races that show it.
//
// Parameters: z is a place in m along the road; side is -1 on the left, 1 on the right.
class Dressing {
 public:
  explicit Dressing(const std::string& path);  // "Track/KIND/trackPiece_LA_RVR_bendLeft_B"

 protected:
  const std::string pieceName;
  const Piece& piece;
  Owned<SceneObject> root;  // the finished template, which the maker returns
  Dice dice;                // seeded by the piece and the kind of thing

  // ---- objects beside the road
  struct Place {
    float z;
    float d;         // m to the right of the road's middle
    float h = 0;     // m above the road
    float turn = 0;  // degrees from the road's direction
  };
  // Adds a copy of a template. Where the road is wider than usual, the copy is further out by as much.
  Ref<SceneObject> Put(const std::string& resource, const Place& place);
  // Returns the side to which a bend carries cars that don't steer. On a straight, returns a random side.
  float PickOuterSide(float z);

  // ---- loose things that cars can knock about. thing: a name from LooseThingModels.cpp, such as "crate"
  void PutThing(const std::string& thing, const Place& place);
  struct PileSize {
    int width;   // number of things in the lowest row; each row above has one less
    int height;  // number of rows, at most
  };
  void Pile(const std::string& thing, float z, float side, const PileSize& size);  // stacks things on the outer lane

  // ---- triggers
  Ref<engine::BoxCollider> AddGate(const char* name, float z, float length);  // adds a trigger with AddTriggerAcross
  Ref<GenericEventNode> AddEvent(float z);                                    // adds a gate with an event for the player

  // ---- steps that change the objects added so far
  void AlignToGround();      // puts all objects with a GroundAlign onto the ground
  void MergeMarkedMeshes();  // merges the meshes below each MeshCombineParent
};

// Returns a function for a ResourceMaker, which creates a Dressing and calls one of its member functions:
//   static const ResourceMaker turrets("Track/turrets/*", MakerOf(&Turrets::Make));
template <class D, class... A> auto MakerOf(Owned<SceneObject> (D::*make)(A...), std::type_identity_t<A>... arguments) {
  return [=](const std::string& path) { return (D(path).*make)(arguments...); };
}

}  // namespace content
