#pragma once
#include <algorithm>
#include <map>
#include <string>
#include <vector>
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/lists/ScrollRectNoMultiTouch.h"
#include "ui/garage/GarageGridItemView.h"

class DRace;
class GarageGridList;

// A section of the grid with its own heading, and the template that shows it.
struct GarageGridSectionModel : GarageCarCollection {
  std::string ViewPrefab;
  Row<DRace> RaceContext;  // for the section that describes a race
};

// One section of the grid on the screen. The list sets where it begins along the scroll axis: downwards in portrait, to the right
// in landscape. Lengths in units.
class GarageGridSection : public DataBinderBehaviour<engine::Shared<GarageGridSectionModel>> {
 public:
  engine::Ref<GarageGridList> list;
  float Start() const { return start; }
  float Length() const { return length; }
  virtual void UpdateDimensionsAndLayout(float newStart) { start = newStart; }
  virtual void OnViewScrolled() {}
  virtual int FirstVisibleItem(float) const { return -1; }   // index of the first car visible at that scroll position, -1 for none
  virtual float ScrollOffsetOf(int) const { return start; }  // scroll position at which that car is the first visible one
  virtual void Clear() {}                                    // returns its views to the pool

 protected:
  void SetPositionAlongAxis(engine::RectTransform& rect, float position) const;
  float start = 0;
  float length = 0;
};

// Cars in rows, with views for the visible ones only. The heading stays at the edge while they pass beneath it.
class GarageGridSectionView : public GarageGridSection {
 public:
  void UpdateDimensionsAndLayout(float newStart) override;
  void OnViewScrolled() override;
  int FirstVisibleItem(float scrollOffset) const override;
  float ScrollOffsetOf(int item) const override;
  void Clear() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<GarageGridSectionModel> model) override;

 private:
  void ShowItem(int index);
  void UpdateHeader();
  std::string HeaderText() const;
  bool HasHeader() const { return tellsLevel || IsPortrait(); }  // otherwise its text stands beside the title
  float HeaderLength() const;
  engine::Ref<engine::RectTransform> m_HeaderView;
  engine::Ref<engine::TextLabel> m_HeaderText;
  bool tellsLevel = false;  // the heading shows the level required, else the number of cars owned
  int itemsPerLine = 1;     // a line runs across the scroll axis
  float lineSpacing = 0;    // from one line of items to the next
  engine::Vector2 itemSize{0};
  std::vector<engine::Shared<GarageGridItemModel>> items;
  std::map<int, engine::Ref<GarageGridItemView>> views;  // by the item's index
};

// The number of cars owned, beside the title of a wide screen, where it replaces the heading of the cars.
class GarageCollectionTextLandscape : public engine::Component {
 public:
  void SetText(const std::string& text) { object->Get<engine::TextLabel>()->SetText(text); }
};

// Arranges the sections of the grid one after another in its scroll view.
class GarageGridList : public engine::RectPart {
 public:
  using Models = std::vector<engine::Shared<GarageGridSectionModel>>;
  engine::Callback<engine::Ref<GarageGridItemView>> ItemClicked;
  // Called before and after a new layout, in which the views may get other cars.
  engine::Callback<> BeforeRelayout;
  engine::Callback<> AfterRelayout;
  void RefreshList(const Models& models, std::vector<Row<DCar>> recommended);  // rebuilds the list, and scrolls to its beginning
  void RefreshItemStates() {
    for (auto& view : pool.InUse()) view->RefreshView();
  }
  void StopScrolling() { m_ScrollRect->StopMovement(); }
  void ScrollTo(float scrollOffset, float duration);
  bool IsRecommended(Row<DCar> car) const { return std::ranges::find(recommendedCars, car) != recommendedCars.end(); }
  GarageGridItemViewPool& GridItemViewPool() { return pool; }

  int ScrollAxis() const { return IsPortrait() ? 1 : 0; }
  float ScrollOffset() const;  // units from the beginning
  float ViewLength() const { return rect.Size()[ScrollAxis()]; }
  float ViewBreadth() const { return rect.Size()[1 - ScrollAxis()]; }
  engine::Vector2 ItemSize() const { return IsPortrait() ? m_ItemSizePortrait : m_ItemSizeLandscape; }
  float Spacing() const { return m_Spacing; }
  float PinnedLength() const { return pinnedLength; }  // length of the strip that stays at the edge, above the headings
  void SetPinnedLength(float to) { pinnedLength = to; }
  void SetCollectionText(const std::string& text);

  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  void UpdateDimensionsAndLayout();
  void UpdateLayoutInPlace();  // keeps the same cars visible
  void OnLaidOut();            // reacts to scrolling and to a new screen size, before each frame is drawn
  engine::Ref<ScrollRectNoMultiTouch> m_ScrollRect;
  engine::Ref<engine::RectTransform> m_ContentContainer;  // scrolls
  engine::Ref<engine::RectTransform> m_ItemContainer;     // holds the cars in it
  std::string m_GridItemPrefab = "garage/car-item";
  // Minimum across the scroll axis: the items of a line are widened to fill it.
  engine::Vector2 m_ItemSizePortrait{1000, 208};
  engine::Vector2 m_ItemSizeLandscape{840, 208};
  float m_Spacing = 16;  // between items, and between sections
  std::vector<engine::Ref<GarageGridSection>> mSections;
  std::vector<Row<DCar>> recommendedCars;
  GarageGridItemViewPool pool;
  float pinnedLength = 0;
  float lastScrollOffset = 0;
  // The car that stays visible when the device is rotated, until the player scrolls.
  struct {
    engine::Ref<GarageGridSection> section;
    int item = -1;
    float scrollOffset = 0;
  } anchor;
  struct {
    bool isPortrait = true;
    engine::Vector2 size{0};
  } lastLayout;
};
