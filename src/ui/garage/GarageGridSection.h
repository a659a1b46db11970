#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "ui/garage/GarageGridItemView.h"

class DRace;
class GarageGridList;

// What a section of the list contains: its cars, and the template that shows them.
struct GarageGridSectionModel : GarageCarCollection {
  std::string ViewPrefab;  // path of the template that shows it
  Row<DRace> RaceContext;  // race for which a car is chosen; only used by GarageGridObjective, which describes it
};

// The base of the sections on the screen: cars (GarageGridSectionView) or a race's objective (GarageGridObjective). The list sets
// where it begins along the scroll axis: downwards in portrait, to the right in landscape. Positions and lengths are in units.
class GarageGridSection : public DataBinderBehaviour<engine::Shared<GarageGridSectionModel>> {
 public:
  void Init(engine::Ref<GarageGridList> parent, engine::Shared<GarageGridSectionModel> model) {
    list = parent;
    Bind(model);
  }
  float Length() const { return length; }
  // Moves the section to this position, and adapts its length to the present orientation.
  virtual void UpdateDimensionsAndLayout(float newStart) { start = newStart; }
  virtual void OnViewScrolled() {}
  virtual void Clear() {}  // sections with cards return them to the pool
  // Returns the index of the first car that is visible at this scroll position; none if no car of the section is.
  virtual std::optional<int> FirstVisibleItem(float /*scrollOffset*/) const { return std::nullopt; }
  // Returns the scroll position at which this car is the first visible one.
  virtual float ScrollOffsetOf(int /*item*/) const { return start; }

 protected:
  static void SetPositionAlongAxis(engine::RectTransform& rect, float position);
  engine::Ref<GarageGridList> list;
  float start = 0;  // distance from the beginning of the list
  float length = 0;
};

// Cars in rows, with views for the visible ones only. The heading stays at the edge while they pass beneath it.
class GarageGridSectionView : public GarageGridSection {
 public:
  void UpdateDimensionsAndLayout(float newStart) override;
  void OnViewScrolled() override;
  std::optional<int> FirstVisibleItem(float scrollOffset) const override;
  float ScrollOffsetOf(int item) const override;
  void Clear() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<GarageGridSectionModel> model) override;

 private:
  void ShowItem(int index);  // gives the car a view from the list's pool
  void UpdateHeader();
  std::string HeaderText() const;
  bool HasHeader() const { return tellsLevel || IsPortrait(); }  // otherwise its text stands beside the popup's title
  float HeaderLength() const;
  engine::Ref<engine::RectTransform> m_HeaderView;
  engine::Ref<engine::TextLabel> m_HeaderText;
  bool tellsLevel = false;  // set by the template. true: the heading shows the level required; false: the number of cars owned
  int itemsPerLine = 1;     // a line runs across the scroll axis
  float lineSpacing = 0;    // distance from one line of items to the next
  engine::Vector2 itemSize{0};
  std::vector<engine::Shared<GarageGridItemModel>> items;
  std::map<int, engine::Ref<GarageGridItemView>> views;  // by the item's index
};
