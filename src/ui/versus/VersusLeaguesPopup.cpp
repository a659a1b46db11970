/*
 * Builds the scrolling list of a versus mode's leagues, with the rewards for each finishing
 * position. Open checks its input, creates the popup, fills it and starts the scroll to the
 * player's league; the scroll has to come last, because it reads the item positions and the
 * container height that CreateItems sets. Leagues and prize rows are copies of hidden prefabs,
 * placed by hand from top to bottom. A click on a row's case opens a tooltip, which scrolling or
 * closing the popup hides.
 */
#include "ui/versus/VersusLeaguesPopup.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/meta/versus/VersusInfo.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/cases/CaseInfoTooltip.h"
#include "ui/versus/VersusTierIcon.h"

using namespace engine;

namespace UI::Popups {

REGISTER(VersusLeagueItemPrizeRow);
REGISTER(VersusLeagueItem);
REGISTER(VersusLeaguesPopup);

// Only the plus sign has to be added, since std::to_string writes the minus itself: 5 gives "+5",
// 0 gives "0" and -3 gives "-3".
static std::string WithSign(int number) { return (number > 0 ? "+" : "") + std::to_string(number); }

// ---- a finishing position

void VersusLeagueItemPrizeRow::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(divider);
  FIELD(caseContainer);
  FIELD(perksContainer);
  FIELD(positionLabel);
  FIELD(pointsLabel);
  FIELD(perksLabel);
  FIELD(caseButton);
  FIELD(caseImage);
}
void VersusLeagueItemPrizeRow::AtDestruction() { Assets::UnloadResourcesTexture(caseImage); }
void VersusLeagueItemPrizeRow::AtCreation() {
  // The press comes before the click, so this runs before OnCaseClick opens a tooltip in the same
  // tap.
  caseButton->onPressDown.Add<&UI::CaseInfoTooltipManager::HideForNextTap>();
  caseButton->onClick.Add<&VersusLeagueItemPrizeRow::OnCaseClick>(this);
}

// Returns "1st", "2nd" …, or only the number if the language has no name for it.
static std::string PositionName(int position) {
  // One text holds all the names. position counts from 0, so with three names, 2 returns the third
  // name and 3 falls back to "4".
  const std::vector<std::string> names = UICopy::Setup_Versus_LeaguePositionNth()->Split();
  const bool hasName = size_t(position) < names.size();
  return hasName ? Norv::Extensions::Trim(names[size_t(position)]) : std::to_string(position + 1);
}

// position has to be below the size of league.pointsPerPosition, as the loop in FillPrizeTable
// ensures. The prize and the bonus are kept for the tooltip that OnCaseClick opens later.
void VersusLeagueItemPrizeRow::Show(const DVersusLeague& league, int position, bool isLast) {
  prize = league.GetRewardCase(position);
  bonus = league.bonus;
  divider->object->SetActive(!isLast);
  positionLabel->SetText(PositionName(position));
  pointsLabel->SetText(WithSign(league.pointsPerPosition[size_t(position)]));
  caseContainer->object->SetActive(bool(prize));
  if (prize) caseImage->SetTexture(prize->GetTexture());

  int bonusCards = 0;
  if (prize && bonus) {
    // totalBonusCards: .1 means 10 % more cards
    const int cardsWithBonus = DVersusBonus::ConvertBonusAmount(prize->totalCards, bonus->totalBonusCards);
    // The converted amount includes the original cards, so the difference is what the bonus adds:
    // at .1, 50 cards become 55, and the label shows "+5".
    bonusCards = cardsWithBonus - prize->totalCards;
  }
  // The amount stays 0 without a case or a bonus, and the perks are then hidden.
  perksContainer->object->SetActive(bonusCards != 0);
  perksLabel->SetText(WithSign(bonusCards));
}

// Opens the tooltip above or below the case, where there is more room.
void VersusLeagueItemPrizeRow::OnCaseClick() {
  if (!prize) return;
  using enum UI::CaseInfoTooltip::Direction;
  const RectTransform& buttonRect = caseButton->rect;
  // Measured on the screen at the time of the click, because the row's place depends on how far
  // the list is scrolled. On a screen 2000 pixels high, a button centred at y = 600 is in the
  // lower half, so the tooltip starts at its top edge and opens upwards.
  const bool isInLowerHalf = buttonRect.ToScreen()(buttonRect.Rect().Center()).y < float(Screen::Height()) / 2;
  const Vector2 middleOfEdge(.5f, isInLowerHalf ? 1 : 0);
  const Vector3 tooltipPosition = buttonRect.TransformPoint(Vector3(buttonRect.Rect().At(middleOfEdge), 0));
  const Ref<SceneObject> popup = object->Get<UIPopupBase>(Scope::Ancestors)->object;
  UI::CaseInfoTooltipManager::Show(*prize, tooltipPosition, popup, isInLowerHalf ? Up : Down, bonus);
}

// ---- a league

void VersusLeagueItem::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(icon);
  FIELD(prizeTable);
  FIELD(sheenBorder);
  FIELD(prizeRowPrefab);
  FIELD(currentLeagueElements);
  FIELD(completedLeagueElements);
  FIELD(lockedLeagueElements);
}

// Two images share this texture, so it is unloaded once, through the member that Show has set.
void VersusLeagueItem::AtDestruction() { Assets::UnloadResourcesTexture(background); }

// Divides the table evenly: four positions in a height of 600 give rows of 150 at y = 0, -150,
// -300 and -450. Rows are only added, so a second call for the same item would add a second set.
void VersusLeagueItem::FillPrizeTable(const DVersusLeague& league) {
  const int positionCount = int(league.pointsPerPosition.size());
  // A league without positions gets no rows; the check avoids a division by zero.
  const float height = positionCount ? prizeTable->Height() / float(positionCount) : 0;
  prizeRowPrefab->object->SetActive(false);
  for (int position = 0; position < positionCount; ++position) {
    const auto row = prizeRowPrefab->object->Copy(prizeTable->object)->Get<VersusLeagueItemPrizeRow>();
    row->object->SetActive(true);
    row->rect.SetHeight(height);
    row->rect.SetAnchoredPosition({0, -float(position) * height});
    row->Show(league, position, position + 1 == positionCount);
  }
}

void VersusLeagueItem::Show(const DVersus& versus, int index, State state) {
  const DVersusLeague& league = *versus.leagues[size_t(index)];
  FillPrizeTable(league);

  // The template has separate contents for each state, with parts of the same names. The contents for locked leagues have no
  // background.
  background = Assets::LoadTexture(ResourceDirectory::uiGameModeBGs, league.panelBackground);
  for (auto& elements : {currentLeagueElements, completedLeagueElements})
    elements->FindDescendant("Background")->Get<RawImage>()->SetTexture(background);
  for (auto& elements : {currentLeagueElements, completedLeagueElements, lockedLeagueElements}) {
    elements->FindDescendant("Number")->Get<TextLabel>()->SetText(league.Number());
    elements->FindDescendant("PointsText")->Get<TextLabel>()->SetText(GetPointsRange(versus, index));
  }

  SetLeagueState(state);
  icon->SetFromLeague(versus.leagues[size_t(index)]);
}

// Returns the points of a league, such as "800+". The first league gets "0-800", since "0+" would say nothing, or "0" if there is
// no other league.
std::string VersusLeagueItem::GetPointsRange(const DVersus& versus, int index) const {
  const bool isFirstOfMany = index == 0 && versus.leagues.size() > 1;
  // The first league ends where the next one begins, so this relies on the leagues being in
  // ascending order of points.
  if (isFirstOfMany) return "0-" + StringHelpers::FormatValueCommas(versus.leagues[1]->pointsToReach);
  const int points = versus.leagues[size_t(index)]->pointsToReach;
  return StringHelpers::FormatValueCommas(points) + (points ? "+" : "");
}

// Locked leagues look like completed leagues with an overlay.
void VersusLeagueItem::SetLeagueState(State state) {
  const bool isLocked = state == State::Locked;
  // Current shows only the first group, with the sheen. Completed shows only the second. Locked
  // shows the second and third together, with the second group's InfoPanel switched off.
  currentLeagueElements->SetActive(state == State::Current);
  completedLeagueElements->SetActive(state != State::Current);
  lockedLeagueElements->SetActive(isLocked);
  completedLeagueElements->FindDescendant("InfoPanel")->SetActive(!isLocked);
  sheenBorder->object->SetActive(state == State::Current);
}

// ---- the popup

void VersusLeaguesPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(scrollRect);
  FIELD(container);
  FIELD(listItemPrefab);
  FIELD(closeButton);
  FIELD(listPaddingTop);
  FIELD(listPaddingBottom);
  FIELD(listItemSpacing);
}

void VersusLeaguesPopup::AtCreation() {
  UIPopupBase::AtCreation();
  // The prefab is hidden, but ItemStep still reads its height.
  listItemPrefab->object->SetActive(false);
  closeButton->onClick.Add<&VersusLeaguesPopup::ClosePopup>(this);
  // A tooltip is placed where the button was at the click, so it would no longer match its case
  // once the list moves.
  scrollRect->onChange.Add<&UI::CaseInfoTooltipManager::Hide>();
}

// Returns null, after logging the reason, if the mode or the player's versus data is missing, and
// also if the popup can't be created. Callers have to check for that.
Ref<VersusLeaguesPopup> VersusLeaguesPopup::Open(Row<DVersus> versus, const Shared<VersusInfo>& info) {
  if (!versus || !info) {
    LogError(versus ? "VersusLeaguesPopup: the server hasn't sent the player's versus data" : "VersusLeaguesPopup: no versus mode");
    return nullptr;
  }
  const auto popup = UIPopupManager::CreatePopup<VersusLeaguesPopup>(UIPopupType::Versus_Leagues);
  if (!popup) return nullptr;
  popup->OnInitialise({});
  const int current = versus->GetLeagueIndex(info->CurrentLeague());
  popup->CreateItems(*versus, current);
  popup->DoInitialScroll(current);
  return popup;
}

float VersusLeaguesPopup::ItemStep() const { return listItemPrefab->rect.Height() + listItemSpacing; }

void VersusLeaguesPopup::CreateItems(const DVersus& versus, int current) {
  using enum VersusLeagueItem::State;
  // y goes down from the top edge. With a top padding of 50 and a step of 340, the leagues are at
  // -50, -390 and -730.
  float y = -listPaddingTop;
  for (int i = 0; i < int(versus.leagues.size()); ++i) {
    const auto item = listItemPrefab->object->Copy(container->object)->Get<VersusLeagueItem>();
    item->object->SetActive(true);
    item->rect.SetAnchoredPosition({0, y});
    // With current = 2, leagues 0 and 1 are completed, 2 is replaced by Current in the next line,
    // and the later ones stay locked.
    VersusLeagueItem::State state = i < current ? Completed : Locked;
    if (i == current) state = Current;
    item->Show(versus, i, state);
    items.push_back(item);
    y -= ItemStep();
  }
  // y is now one step past the last league, and negative. Three leagues with a step of 340 and
  // paddings of 50 leave y at -1070, so the height is 1120, including the spacing after the last
  // league.
  container->SetHeight(listPaddingBottom - y);
}

void VersusLeaguesPopup::DoInitialScroll(int current) {
  // The furthest that the container can move; zero or less means that all leagues fit into the
  // view. In that case, or if the player is in the first league, the list just shows its
  // beginning.
  const float scrollRange = container->Height() - scrollRect->rect.Height();
  if (!current || scrollRange <= 0) return scrollRect->SetNormalizedPosition({0, 1});
  // The list opens two leagues above the player's own, and scrolls down to it. The container's y grows as the list scrolls down.
  const float targetY = -items[size_t(current)]->rect.AnchoredPosition().y - listItemSpacing;
  // With a step of 340, league 3 is at -1070: the target is 1030, which leaves the spacing of 40
  // above it, and the start is 350. For league 1, the start would be -330, so it is clamped to 0;
  // near the end of the list, scrollRange is the limit.
  const float startY = targetY - 2 * ItemStep();
  container->SetAnchoredPosition({0, Clamp(startY, 0.f, scrollRange)});
  Tween::AnchorMoveY(container, Clamp(targetY, 0.f, scrollRange), 1)->SetEase(Ease::InOutQuad)->SetDelay(.3f)->SetUnscaled();
}

void VersusLeaguesPopup::OnPopupClosed() {
  // The tooltip is run by its own manager, so the popup hides it explicitly before the base class
  // handles the closing.
  UI::CaseInfoTooltipManager::Hide();
  UIPopupBase::OnPopupClosed();
}

}  // namespace UI::Popups
