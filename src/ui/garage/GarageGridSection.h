#pragma once
#include <optional>
#include <string>
#include "game/race/modes/GaragePopupSettings.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class DRace;
class GarageGridList;

// What a section of GarageGridList contains: its cars, and the template that shows them.
struct GarageGridSectionModel : GarageCarCollection {
  std::string ViewPrefab;  // path of the template
  Row<DRace> RaceContext;  // race for which a car is chosen; only used by GarageGridObjective, which describes it
};

// The base of the sections on the screen: cars (GarageGridSectionView) or a race's objective (GarageGridObjective). Positions and
// lengths are in units along the scroll axis, which points downwards in portrait and to the right in landscape.
class GarageGridSection : public DataBinderBehaviour<engine::Shared<GarageGridSectionModel>> {
 public:
  void Init(engine::Ref<GarageGridList> parent, engine::Shared<GarageGridSectionModel> model) {
    list = parent;
    Bind(model);
  }
  float Length() const { return length; }

  // ---- called by the list
  // Moves the section to this position, and adapts its length to the present orientation.
  virtual void UpdateDimensionsAndLayout(float newStart) { start = newStart; }
  virtual void OnViewScrolled() {}
  virtual void Clear() {}  // returns the section's cards to the list; called before the section is destroyed

  // ---- for the list's scroll position when the device is rotated
  // Returns the index of the first car that is visible at this scroll position; none if no car of the section is.
  virtual std::optional<int> FirstVisibleItem(float /*scrollOffset*/) const { return std::nullopt; }
  // Returns the scroll position at which this car is the first visible one.
  virtual float ScrollOffsetOf(int /*item*/) const { return start; }

 protected:
  static void SetPositionAlongAxis(engine::RectTransform& rect, float position) {
    rect.SetAnchoredPosition(IsPortrait() ? engine::Vector2(0, -position) : engine::Vector2(position, 0));
  }

  engine::Ref<GarageGridList> list;
  float start = 0;  // distance from the beginning of the list
  float length = 0;
};
