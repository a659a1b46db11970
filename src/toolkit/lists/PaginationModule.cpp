/*
 * Keeps a row of dots in step with the current page. SetPageCount creates the dots and redraws at
 * once; SetPageIndex redraws with animation. Both first let ChoosePage settle the page and the
 * offset of the visible range, from which UpdateItems then derives each dot's place, size and
 * colour. The page count has to be set first, since without pages each index is clamped to 0.
 */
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
  // Ends moves that are still running, which would otherwise overwrite the new place and scale.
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
  // UpdateItems visits only the dots of existing pages, so surplus ones are hidden here.
  for (size_t i = size_t(mPageCount); i < dots.size(); ++i) dots[i]->object->SetActive(false);
  ChoosePage(mPageIndex);
  UpdateItems(Transition::Instant);
}

void PaginationModule::SetPageIndex(int index) {
  const int previousIndex = mPageIndex;
  ChoosePage(index);
  if (mPageIndex != previousIndex) UpdateItems(Transition::Animated);
}

void PaginationModule::ChoosePage(int index) {
  const int previousIndex = mPageIndex;
  mPageIndex = std::clamp(index, 0, std::max(mPageCount - 1, 0));
  // At the edge of the visible dots, their row moves on as far as the page.
  const bool isAtEdge = mPageIndex <= mPageOffset || mPageIndex >= GetLastItemIndex();
  // With 10 pages, 7 places and offset 0, going from page 5 to 6 moves the offset to 1: dots 1 to
  // 7 show, and the chosen one is again second to last.
  if (isAtEdge) mPageOffset += mPageIndex - previousIndex;
  mPageOffset = std::clamp(mPageOffset, 0, std::max(mPageCount - m_MaxItemCount, 0));
}

void PaginationModule::UpdateItems(Transition transition) {
  constexpr float smallScale = .75f;  // for a dot at an edge beyond which further pages follow
  const int first = mPageOffset;
  const int last = std::min(GetLastItemIndex(), mPageCount - 1);
  const float step = dotTemplate->rect.Width() + m_ItemSpacing;
  const float middle = float(first + last) / 2;  // index at the centre of the visible dots, where x is 0
  for (int i = 0; i < mPageCount; ++i) {
    PaginationDot& dot = *dots[size_t(i)];
    const bool isVisible = i >= first && i <= last;
    dot.SetActiveDot(i == mPageIndex);
    dot.object->SetActive(isVisible);

    const int place = std::clamp(i, first - 1, last + 1);  // hidden dots wait beyond the edge at which they will appear
    // With first 1 and last 7, middle is 4: page 1 lies 3 steps to the left, and hidden page 0
    // waits 4 steps to the left.
    const float x = step * (float(place) - middle);
    const bool hidesPages = (i == first && first > 0) || (i == last && last < mPageCount - 1);
    if (isVisible) dot.SetTargetState(x, hidesPages ? smallScale : 1, transition);
    else dot.SetTargetState(x, /*scale=*/0, Transition::Instant);
  }
}
