#pragma once
#include <map>
#include <vector>
#include "ui/garage/GarageGridItemView.h"
#include "ui/garage/GarageGridSection.h"

// A section of cars, with a heading that stays at the edge of the view while the cards pass beneath it. Only visible cars have
// cards. They are arranged in lines across the scroll axis: rows in portrait, columns in landscape.
class GarageGridSectionView : public GarageGridSection {
 public:
  void UpdateDimensionsAndLayout(float newStart) override;
  void OnViewScrolled() override;
  void Clear() override;
  std::optional<int> FirstVisibleItem(float scrollOffset) const override;
  float ScrollOffsetOf(int item) const override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<GarageGridSectionModel> model) override;

 private:
  // ---- the heading
  bool HasHeader() const { return tellsLevel || IsPortrait(); }  // otherwise its text stands beside the popup's title
  float HeaderLength() const;                                    // including the space between the heading and the cards
  void PlaceHeader();

  // ---- the cards
  struct ItemRange {
    int begin = 0;
    int end = 0;  // index after the last item
    bool Contains(int item) const { return item >= begin && item < end; }
  };
  void FitItemsIntoLine();
  ItemRange VisibleItems() const;
  void ShowItem(int index);  // shows the car on a card of the list

  // ---- set by the template
  engine::Ref<engine::RectTransform> m_HeaderView;
  engine::Ref<engine::TextLabel> m_HeaderText;
  bool tellsLevel = false;  // true: the heading shows the level that the cars require; false: how many cars the player owns

  std::vector<engine::Shared<GarageGridItemModel>> items;
  std::map<int, engine::Ref<GarageGridItemView>> views;  // cards of the visible cars, by their indices in `items`

  // ---- layout; changes with the orientation
  int itemsPerLine = 1;
  engine::Vector2 itemSize{0};
  float lineSpacing = 0;  // distance from the beginning of one line to that of the next
};
