#pragma once
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"

class DPart;

// Shows in the raw image beside it what matters of a decal: the piece of its picture that its row names for lists.
class DecalSample : public engine::MeshEffect {
 public:
  void Show(engine::Row<DPart> decal);  // none: nothing
  void Change(engine::Pieces& pieces, engine::Box box, const engine::Place& place) override;

 private:
  engine::Vector4 piece{1, 1, 0, 0};  // scale and offset
  bool isSideways = false;            // it lies along a flank
};
