#pragma once
#include <vector>
#include "engine/interface/Graphics.h"
#include "toolkit/framework/Transition.h"

// The dot of one page. It moves in real time.
class PaginationDot : public engine::RectPart {
 public:
  static constexpr float AnimationDuration = .2f;  // s
  void SetActiveDot(bool isActive);
  void SetTargetState(float x, float scale, Transition transition);  // x: position in units, relative to the middle of the row
};

// Dots below a carousel, one per page. If there are more pages than fit, some dots are hidden, and those at the edges are smaller.
class PaginationModule : public engine::RectPart {
 public:
  void SetPageCount(int pageCount);
  void SetPageIndex(int index);
  int GetLastItemIndex() const { return mPageOffset + m_MaxItemCount - 1; }  // the last page whose dot fits; it may not exist
  void AtCreation() override { dotTemplate->object->SetActive(false); }
  void Declare(engine::Declaration& d) override;

 private:
  void ChoosePage(int index);                    // also determines which dots are visible
  void UpdateItems(Transition transition);       // moves, scales and colours the dots
  std::vector<engine::Ref<PaginationDot>> dots;  // dots are never removed; unused dots are at the end
  engine::Ref<PaginationDot> dotTemplate;
  int m_MaxItemCount = 7;   // dots that fit
  float m_ItemSpacing = 6;  // units
  int mPageCount = 0;
  int mPageIndex = 0;
  int mPageOffset = 0;  // the first page whose dot is visible
};
