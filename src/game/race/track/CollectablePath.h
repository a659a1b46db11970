#pragma once
#include <vector>
#include "core/Ranges.h"
#include "engine/core/Curve.h"
#include "engine/core/Routine.h"
#include "engine/core/Transform.h"

class Collectable;

// Places items along the path on its object (PathBase). If the player collects all of them in order, a last item appears, the
// bonus.
class CollectablePath : public engine::Component {
 public:
  engine::Ref<Collectable> collectableTemplate;
  engine::Ref<Collectable> bonusTemplate;  // template of the last item, which is hidden until it is earned; null: no bonus
  bool snapToGround = false;               // items are placed above the ground below the path
  int rows = 5;                            // number of items along the path; see below for rows of several items
  FloatRange timeRange{0, 1};              // in spite of its name, the part of the path with items; 0: its start, 1: its end

  void OnCollect(int index);  // called when an item is collected; index: its number on the path, from 0

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { StartRoutine(Spawn()); }

  // ---- not used by templates yet: rows of several items across the path
  int columns = 1;  // number of items in a row
  float width = 0;  // width of a row in m
  // Where the first item of a row stands, from the left (0) to the middle (.5: the row has a single item). The curve runs from the
  // first row (0) to the last (1).
  engine::Curve widthDistribution = engine::Curve::Constant(.5f);

 private:
  engine::Routine Spawn();
  void CreateItems();
  std::vector<engine::Vector3> ItemPositions() const;
  int expectedIndex = 0;  // the item that has to be collected next to earn the bonus
  int lastIndex = 0;      // the last item, which is the bonus
  engine::Ref<Collectable> bonusCollectable;
};

// Places a single item.
class CollectableSpawn : public engine::Component {
 public:
  engine::Ref<Collectable> collectableTemplate;
  bool snapToGround = false;
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
};
