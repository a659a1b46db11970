/*
 * Fills one row of a leaderboard with a driver's rank, name, car, PI and avatar, and crossfades
 * between groups of statistics. The Setup overloads for an opponent and for a car on the track
 * both end in the third, which stores the values and then writes them to the widgets. The avatar
 * is requested last and arrives through a callback. ChangeVisibleStat does nothing until
 * InitStatCanvasGroups has supplied the groups.
 */
#include "ui/events/LeaderboardEntry.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Colors.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(LeaderboardEntry);

void LeaderboardEntry::Declare(Declaration& d) {
  RectPart::Declare(d);
  OPTIONAL(bg);
  OPTIONAL(rankLabel);
  FIELD(opponentNameLabel);
  OPTIONAL(carNameLabel);
  OPTIONAL(piValueLabel);
  OPTIONAL(opponentAvatar);
}

// ---- the driver

void LeaderboardEntry::Setup(const Opponent& opponent) {
  // Only this overload sets the score and the metadata; the other two leave the earlier values in
  // place.
  score = opponent->Score();
  metaData = opponent->Meta();
  Setup(opponent->Rank(), opponent->UserName(), opponent->Car(), opponent->CarDisplay(), opponent->CarPI(),
      opponent->UserID() == Storage::User().UserID());
  opponent->GetAvatar(To<&LeaderboardEntry::SetAvatar>(this));
}

void LeaderboardEntry::Setup(Ref<KovraEngine::DriftCar> car, int newRank) {
  // The car needs a ghost even if the player drives it, since the name, the car and its look are
  // read from there.
  const Shared<DGhost> driver = car->ghost;
  Setup(newRank, driver->userName, driver->DCar(), driver->VehicleDescriptor(), car->PI(), car->IsPlayer);
  if (car->IsPlayer) Storage::User().GetProfileAvatar(To<&LeaderboardEntry::SetAvatar>(this));
  else driver->LoadAvatar(To<&LeaderboardEntry::SetAvatar>(this));
}

void LeaderboardEntry::Setup(
    int newRank, const std::string& name, Row<DCar> car, const Descriptor& visualOverride, int carPI, bool isUserYou) {
  rank = newRank;
  userName = name;
  carData = car;
  carVisualOverride = visualOverride;
  carPIValue = carPI;
  opponentIsYou = isUserYou;
  SetUI();
}

void LeaderboardEntry::SetAvatar(Ref<Texture> texture, bool /*isResource*/) {
  if (!IsDestroyed() && opponentAvatar) opponentAvatar->SetTexture(texture);  // the row may have been destroyed meanwhile
}

// Levels count from 1: upgrade level 3 gives 4, and a null car or one that isn't in the garage
// gives 1.
int LeaderboardEntry::GetCarLevel(Row<DCar> car) {
  const auto ownedCar = car ? Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include) : nullptr;
  return ownedCar ? ownedCar->GetUpgradeLevel() + 1 : 1;
}

// ---- display

void LeaderboardEntry::SetUI() {
  SetBg();
  SetRankLabel();
  SetOpponentLabel();
  SetCarLabel();
  SetCarPI();
}

// Accepts a null label, so callers can pass optional ones unchecked. The new colour is multiplied
// by the label's current alpha, which keeps a translucent label translucent.
void LeaderboardEntry::Write(Ref<TextLabel> label, const std::string& text) const {
  if (!label) return;
  label->SetText(text);
  const Color color = opponentIsYou ? colors::Ink : colors::White;
  label->SetColor(color.TimesAlpha(label->Alpha()));
}

void LeaderboardEntry::SetBg() {
  if (!bg) return;
  bg->SetColor(opponentIsYou ? colors::Accent : colors::Raised);
  bg->SetLower(opponentIsYou ? colors::AccentLow : colors::Panel);
}
void LeaderboardEntry::SetRankLabel() {
  if (rank < 1) Write(rankLabel, "");
  else if (rank < 10) Write(rankLabel, StringHelpers::TwoDigits(rank));
  else Write(rankLabel, StringHelpers::FormatValueCommas(rank));
}
// Changes only the text, not the stored rank, so the next SetUI overwrites it.
void LeaderboardEntry::SetMaxRankLabel() { Write(rankLabel, "1000+"); }
void LeaderboardEntry::SetOpponentLabel() { Write(opponentNameLabel, opponentIsYou ? UICopy::GameEnd_You()->copy() : userName); }
void LeaderboardEntry::SetCarLabel() {
  if (!carNameLabel) return;
  carNameLabel->object->SetActive(bool(carData));
  if (carData) Write(carNameLabel, carData->GetModelAndManufacturer({.boldModel = true}));
}
void LeaderboardEntry::SetCarPI() {
  if (!piValueLabel) return;
  piValueLabel->object->SetActive(HasCarPI());
  Write(piValueLabel, std::to_string(carPIValue));
}

// A negative score is shown as 0.
std::string LeaderboardEntry::PointsText() const { return StringHelpers::FormatValueCommas(double(std::max<int64_t>(score, 0))); }
std::string LeaderboardEntry::DistanceText() const { return StringHelpers::FormatDistance(float(score)); }

// ---- alternating scores

void LeaderboardEntry::InitStatCanvasGroups(std::vector<Ref<CanvasGroup>> groups) {
  statCanvasGroups = std::move(groups);
  statVisibleIndex = 0;
  for (auto& group : statCanvasGroups) {
    // A fade left from earlier use would otherwise go on changing the alpha set below.
    Tween::KillAll(group);
    group->object->SetActive(true);
    group->SetAlpha(group == statCanvasGroups.front() ? 1 : 0);
  }
}

void LeaderboardEntry::ChangeVisibleStat() {
  if (statCanvasGroups.empty()) return;
  constexpr float fadeDuration = .2f, fadeInDelay = .15f;  // s
  Tween::Fade(statCanvasGroups[statVisibleIndex], 0, fadeDuration)->SetUnscaled();
  // Wraps around: three groups appear in the order 0, 1, 2, 0. The next group starts to fade in
  // after 0.15 s, while the last one is still fading out until 0.2 s.
  statVisibleIndex = (statVisibleIndex + 1) % statCanvasGroups.size();
  Tween::Fade(statCanvasGroups[statVisibleIndex], 1, fadeDuration)->SetDelay(fadeInDelay)->SetUnscaled();
}
