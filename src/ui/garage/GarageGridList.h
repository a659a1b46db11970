#pragma once
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/lists/LoopScroller.h"
#include "ui/garage/GarageGridItemView.h"

class DRace;
class GarageGridList;

// A part of the grid under a heading of its own, with the template that shows it.
struct GarageGridSectionModel : GarageCarCollection {
  std::string ViewPrefab;
  Row<DRace> RaceContext;  // for the one that tells of a race
};

// One part of the grid on the screen. The list says where it begins, along the way in which it scrolls: down in portrait, to
// the right in landscape. Lengths in units.
class GarageGridSection : public DataBinderBehaviour<engine::Shared<GarageGridSectionModel>> {
 public:
  engine::Ref<GarageGridList> list;
  float Start() const { return start; }
  float Length() const { return length; }
  virtual void UpdateDimensionsAndLayout(float newStart) { start = newStart; }
  virtual void OnViewScrolled() {}
  virtual int FirstInSight(float) const { return -1; }   // of its cars, with the list scrolled so far; -1: none
  virtual float ScrolledTo(int) const { return start; }  // how far the list is then
  virtual void Clear() {}                                // gives back what it has borrowed

 protected:
  void PlaceAlong(engine::RectTransform& rect, float at) const;
  float start = 0, length = 0;
};

// Cars in rows, with views for those in sight only. The heading stays at the edge while they pass under it.
class GarageGridSectionView : public GarageGridSection {
 public:
  void UpdateDimensionsAndLayout(float newStart) override;
  void OnViewScrolled() override;
  int FirstInSight(float scrolled) const override;
  float ScrolledTo(int item) const override;
  void Clear() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<GarageGridSectionModel> model) override;

 private:
  void ShowItem(int index);
  void UpdateHeader();
  std::string HeaderText() const;
  bool HasHeader() const { return tellsLevel || IsPortrait(); }  // else it stands beside the title
  float HeaderRoom() const;
  engine::Ref<engine::RectTransform> m_HeaderView;
  engine::Ref<engine::TextLabel> m_HeaderText;
  bool tellsLevel = false;  // the heading says from which level on; else how many the player has
  int across = 1;           // items side by side
  float step = 0;           // from one line of them to the next
  engine::Vector2 itemSize{0};
  std::vector<engine::Shared<GarageGridItemModel>> items;
  std::map<int, engine::Ref<GarageGridItemView>> views;  // by place
};

// How many cars the player has, beside the title of a wide screen: the cars need no heading there.
class GarageCollectionTextLandscape : public engine::Component {
 public:
  void SetText(const std::string& text) { object->Get<engine::TextLabel>()->SetText(text); }
};

// Lays the parts of the grid one after another in its scroll view.
class GarageGridList : public engine::RectPart {
 public:
  using Models = std::vector<engine::Shared<GarageGridSectionModel>>;
  engine::Callback<engine::Ref<GarageGridItemView>> ItemClicked;
  engine::Callback<> BeforeNewShape, AfterNewShape;                            // between them each view may get another car
  void RefreshList(const Models& models, std::vector<Row<DCar>> recommended);  // anew, from the beginning
  void RefreshItemStates() {
    for (auto& view : pool.InUse()) view->RefreshView();
  }
  void StopScrolling() { m_ScrollRect->StopMovement(); }
  void ScrollTo(float along, float duration);
  bool IsRecommended(Row<DCar> car) const { return std::ranges::find(recommendedCars, car) != recommendedCars.end(); }
  GarageGridItemViewPool& GridItemViewPool() { return pool; }

  int Along() const { return IsPortrait() ? 1 : 0; }  // axis
  float Scrolled() const;                             // units from the beginning
  float ViewLength() const { return rect.Size()[Along()]; }
  float Breadth() const { return rect.Size()[1 - Along()]; }
  engine::Vector2 ItemSize() const { return IsPortrait() ? m_ItemSizePortrait : m_ItemSizeLandscape; }
  float Spacing() const { return m_Spacing; }
  float HeldLength() const { return heldLength; }  // at the edge, of what stays there above the headings
  void SetHeldLength(float to) { heldLength = to; }
  void TellCollection(const std::string& text);

  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  void UpdateDimensionsAndLayout();
  void LayOutAnew();  // with the same cars in sight
  void Follow();      // the screen and the player's finger, before each new picture
  engine::Ref<ScrollRectNoMultiTouch> m_ScrollRect;
  engine::Ref<engine::RectTransform> m_ContentContainer, m_ItemContainer;  // what scrolls; the cars in it
  std::string m_GridItemPrefab = "garage/car-item";
  engine::Vector2 m_ItemSizePortrait{1000, 208}, m_ItemSizeLandscape{840, 208};  // the least across
  float m_Spacing = 16;                                                          // between items, and between parts
  std::vector<engine::Ref<GarageGridSection>> mSections;
  std::vector<Row<DCar>> recommendedCars;
  GarageGridItemViewPool pool;
  float heldLength = 0, lastScrolled = 0;
  struct {
    engine::Ref<GarageGridSection> section;
    int item = -1;
    float scrolled = 0;
  } kept;  // the car that stays in sight however the device is turned, until the player scrolls on
  bool lastPortrait = true;
  engine::Vector2 lastSize{0};
};
