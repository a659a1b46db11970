#pragma once
#include <vector>
#include "core/Ranges.h"
#include "engine/core/Curve.h"
#include "engine/core/Routine.h"
#include "engine/core/Transform.h"

class Collectable;

// Places collectables along the path on its object. If the player collects all of them in order, a last item appears, the bonus.
class CollectablePath : public engine::Component {
 public:
  engine::Ref<Collectable> collectableTemplate;
  engine::Ref<Collectable> bonusTemplate;  // template of the last item, which is hidden until it is earned
  bool snapToGround = false;
  int rows = 5;                // number of rows; each has a single item; for several, set columns, width and widthDistribution
  FloatRange timeRange{0, 1};  // the part of the path that is used; 0: its start, 1: its end

  void OnCollect(int index);  // called by a collected item; index: its position on the path

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { StartRoutine(Spawn()); }

  // ---- not used by templates yet: rows of several items across the path
  int columns = 1;
  float width = 0;  // width of a row in m
  // Start of each row, as a fraction of the width; .5: a single item in the middle.
  engine::Curve widthDistribution = engine::Curve::Constant(.5f);

 private:
  engine::Routine Spawn();
  std::vector<engine::Vector3> ItemPositions() const;
  int bonusIndex = 0;      // despite its name, index of the item that has to be collected next
  int lastBonusIndex = 0;  // index of the bonus, which is the last item
  engine::Ref<Collectable> bonusCollectable;
};

// Places a single collectable.
class CollectableSpawn : public engine::Component {
 public:
  engine::Ref<Collectable> collectableTemplate;
  bool snapToGround = false;
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
};
