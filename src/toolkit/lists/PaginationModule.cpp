#include "toolkit/lists/PaginationModule.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(PaginationDot);
REGISTER(PaginationModule);

void PaginationDot::SetActiveDot(bool isActive) {
  const Color gray = Color::Hex(0x65737D);
  if (rect.parts.graphic) rect.parts.graphic->SetColor(isActive ? Color{1, 1, 1} : gray);
}
void PaginationDot::SetTargetState(float x, float scale, Transition transition) {
  Tween::KillAll(&rect);
  if (transition == Transition::Animated) {
    Tween::LocalMoveX(&rect, x, AnimationDuration)->SetEase(Ease::Linear)->SetUnscaled();
    Tween::Scale(&rect, scale, AnimationDuration)->SetEase(Ease::Linear)->SetUnscaled();
    return;
  }
  Vector3 position = rect.LocalPosition();
  position.x = x;
  rect.SetLocalPosition(position);
  rect.SetLocalScale(scale);
}

void PaginationModule::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(dotTemplate);
  FIELD(m_MaxItemCount);
  FIELD(m_ItemSpacing);
}

void PaginationModule::SetPageCount(int pageCount) {
  mPageCount = std::max(pageCount, 0);
  while (int(dots.size()) < mPageCount)
    dots.push_back(dotTemplate->object->Copy(dotTemplate->object->Parent())->Get<PaginationDot>());
  for (size_t i = size_t(mPageCount); i < dots.size(); ++i) dots[i]->object->SetActive(false);
  SetPageIndex(mPageIndex);
  UpdateItems(Transition::Instant);
}

void PaginationModule::SetPageIndex(int index) {
  const int previousIndex = std::exchange(mPageIndex, std::clamp(index, 0, std::max(mPageCount - 1, 0)));
  // The visible dots move on with the page, so that the previous and the next page have a dot, too.
  if (mPageIndex <= mPageOffset) mPageOffset = mPageIndex - 1;
  if (mPageIndex >= GetLastItemIndex()) mPageOffset = mPageIndex + 2 - m_MaxItemCount;
  mPageOffset = std::clamp(mPageOffset, 0, std::max(mPageCount - m_MaxItemCount, 0));
  if (mPageIndex != previousIndex) UpdateItems(Transition::Animated);
}

void PaginationModule::UpdateItems(Transition transition) {
  const float step = dotTemplate->rect.Width() + m_ItemSpacing;
  const int last = std::min(GetLastItemIndex(), mPageCount - 1);
  const float rowWidth = step * float(last - mPageOffset + 1) - m_ItemSpacing;
  float x = (dotTemplate->rect.Width() - rowWidth) / 2;  // centre of the first visible dot; the row is centred around 0
  for (int i = 0; i < mPageCount; ++i) {
    PaginationDot& dot = *dots[size_t(i)];
    dot.SetActiveDot(i == mPageIndex);
    const bool isVisible = i >= mPageOffset && i <= last;
    const bool hasMore = (i == mPageOffset && i > 0) || (i == last && i < mPageCount - 1);
    dot.object->SetActive(isVisible);
    if (isVisible) {
      dot.SetTargetState(x, hasMore ? .75f : 1, transition);  // smaller if further pages follow on this side
      x += step;
    } else {  // waits beyond the edge at which it will appear
      dot.SetTargetState(i < mPageOffset ? x - step : x, /*scale=*/0, Transition::Instant);
    }
  }
}
