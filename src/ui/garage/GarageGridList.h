#pragma once
#include <algorithm>
#include <optional>
#include <string>
#include <vector>
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/lists/ScrollRectNoMultiTouch.h"
#include "ui/garage/GarageGridItemViewPool.h"
#include "ui/garage/GarageGridSection.h"

// The garage's list of cars. Arranges its sections one after another in a scroll view, downwards in portrait and to the right in
// landscape. Positions and lengths are in units.
class GarageGridList : public engine::RectPart {
 public:
  // ---- for GarageGridView, to which the list belongs
  using Models = std::vector<engine::Shared<GarageGridSectionModel>>;
  void RefreshList(const Models& models, std::vector<Row<DCar>> recommended);  // rebuilds the list, and scrolls to its beginning
  void RefreshItemStates() {
    for (auto& view : pool.InUse()) view->RefreshView();
  }
  engine::Callback<engine::Ref<GarageGridItemView>> ItemClicked;
  // Called before and after a new layout, which may use the view of a card for another car.
  engine::Callback<> BeforeRelayout;
  engine::Callback<> AfterRelayout;

  // ---- scrolling
  float ScrollOffset() const;  // distance from the beginning of the list
  void ScrollTo(float scrollOffset, float duration);
  void StopScrolling() { m_ScrollRect->StopMovement(); }

  // ---- for the sections
  GarageGridItemViewPool& GridItemViewPool() { return pool; }
  bool IsRecommended(Row<DCar> car) const { return std::ranges::find(recommendedCars, car) != recommendedCars.end(); }
  int ScrollAxis() const { return IsPortrait() ? 1 : 0; }  // component of a vector: 0 is x, 1 is y
  float ViewLength() const { return rect.Size()[ScrollAxis()]; }
  float ViewBreadth() const { return rect.Size()[1 - ScrollAxis()]; }
  engine::Vector2 ItemSize() const { return IsPortrait() ? m_ItemSizePortrait : m_ItemSizeLandscape; }
  static constexpr float Spacing = 16;  // distance between cards, and between sections
  // Length of the strip that GarageGridObjective keeps at the edge of the list, in front of the cards.
  float PinnedLength() const { return pinnedLength; }
  void SetPinnedLength(float to) { pinnedLength = to; }
  // Sets the number of cars owned, which stands beside the popup's title in landscape.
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

  void SetScrollOffset(float to);
  void UpdateDimensionsAndLayout();  // arranges the sections; the scroll position stays
  void OnLaidOut();                  // reacts to scrolling and to a new screen size, before each frame is drawn
  void UpdateLayoutInPlace();        // arranges the sections for a new screen size, and scrolls to the anchor
  Anchor FindAnchor() const;

  // ---- set by the template
  engine::Ref<ScrollRectNoMultiTouch> m_ScrollRect;
  engine::Ref<engine::RectTransform> m_ContentContainer;  // everything that scrolls
  engine::Ref<engine::RectTransform> m_ItemContainer;     // the part of m_ContentContainer that holds the cards
  // Sizes of a card. Across the direction of scrolling, these are minimum sizes: cards side by side are enlarged to fill the list.
  engine::Vector2 m_ItemSizePortrait{1000, 208};
  engine::Vector2 m_ItemSizeLandscape{840, 208};

  // ---- state
  std::vector<engine::Ref<GarageGridSection>> mSections;
  std::vector<Row<DCar>> recommendedCars;
  GarageGridItemViewPool pool;
  float pinnedLength = 0;
  float lastScrollOffset = 0;
  Anchor anchor;
  Layout lastLayout;
};
