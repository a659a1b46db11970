#pragma once
#include <algorithm>
#include <optional>
#include <string>
#include <vector>
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/lists/ScrollRectNoMultiTouch.h"
#include "ui/garage/GarageGridItemViewPool.h"
#include "ui/garage/GarageGridSection.h"

// A label with the number of cars owned, for GarageGridList. It stands beside the title of a wide screen, and replaces the heading
// of the cars there.
class GarageCollectionTextLandscape : public engine::Component {
 public:
  void SetText(const std::string& text) { object->Get<engine::TextLabel>()->SetText(text); }
};

// The garage's list of cars. Arranges its sections one after another in a scroll view.
class GarageGridList : public engine::RectPart {
 public:
  using Models = std::vector<engine::Shared<GarageGridSectionModel>>;
  engine::Callback<engine::Ref<GarageGridItemView>> ItemClicked;
  // Called before and after a new layout, which may use the view of a card for another car.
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

  int ScrollAxis() const { return IsPortrait() ? 1 : 0; }  // component of a vector: 0 is x, 1 is y
  float ScrollOffset() const;                              // units from the beginning
  float ViewLength() const { return rect.Size()[ScrollAxis()]; }
  float ViewBreadth() const { return rect.Size()[1 - ScrollAxis()]; }
  engine::Vector2 ItemSize() const { return IsPortrait() ? m_ItemSizePortrait : m_ItemSizeLandscape; }
  float Spacing() const { return m_Spacing; }
  // Length of the strip that GarageGridObjective keeps at the edge of the list, in front of the cards.
  float PinnedLength() const { return pinnedLength; }
  void SetPinnedLength(float to) { pinnedLength = to; }
  void SetCollectionText(const std::string& text);

  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  struct Anchor {  // the car that stays visible when the device is rotated, until the player scrolls
    engine::Ref<GarageGridSection> section;
    std::optional<int> item;      // index within the section; none if no car is visible
    float offsetAfterLayout = 0;  // scroll position at which the list showed the car after the last layout
  };
  struct Layout {
    bool isPortrait = true;
    engine::Vector2 size{0};
  };

  void UpdateDimensionsAndLayout();  // arranges the sections; the scroll position stays
  void UpdateLayoutInPlace();        // the same for a new screen size, and scrolls to the car that was visible before
  void FindAnchor();
  void SetScrollOffset(float to);
  void OnLaidOut();  // reacts to scrolling and to a new screen size, before each frame is drawn

  // ---- set by the template
  engine::Ref<ScrollRectNoMultiTouch> m_ScrollRect;
  engine::Ref<engine::RectTransform> m_ContentContainer;  // everything that scrolls
  engine::Ref<engine::RectTransform> m_ItemContainer;     // the part of m_ContentContainer that holds the cards
  std::string m_GridItemPrefab = "garage/car-item";
  // Sizes of a card. Across the direction of scrolling, these are minimum sizes: cards side by side are enlarged to fill the list.
  engine::Vector2 m_ItemSizePortrait{1000, 208};
  engine::Vector2 m_ItemSizeLandscape{840, 208};
  float m_Spacing = 16;  // distance between cards, and between sections, in units

  // ---- state
  std::vector<engine::Ref<GarageGridSection>> mSections;
  std::vector<Row<DCar>> recommendedCars;
  GarageGridItemViewPool pool;
  float pinnedLength = 0;
  float lastScrollOffset = 0;
  Anchor anchor;
  Layout lastLayout;
};
