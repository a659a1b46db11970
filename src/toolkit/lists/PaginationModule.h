#pragma once
#include "engine/interface/Graphics.h"

// One page of a row of dots. It glides to its place, in real time.
class PaginationDot : public engine::RectPart {
 public:
  static constexpr float AnimationDuration = .2f;  // s
  void SetActiveDot(bool isActive);
  void SetTargetState(float tx, float scale, bool immediate);
};

// Dots below a carousel, one for each page. With more pages than room some are hidden, and those at the edge are smaller.
class PaginationModule : public engine::RectPart {
 public:
  void SetPageCount(int pageCount);
  void SetPageIndex(int index);
  int GetLastItemIndex() const { return mPageOffset + m_MaxItemCount - 1; }  // the last page whose dot can show
  void AtCreation() override { dotTemplate->object->SetActive(false); }
  void Declare(engine::Declaration& d) override;

 private:
  void UpdateItems(bool immediate);
  std::vector<engine::Ref<PaginationDot>> dots;  // as many as there ever were; those of the pages come first
  engine::Ref<PaginationDot> dotTemplate;
  int m_MaxItemCount = 7;
  float m_ItemSpacing = 6;  // units
  int mPageCount = 0, mPageIndex = 0;
  int mPageOffset = 0;  // the first page whose dot shows
};
