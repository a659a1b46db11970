#include "ui/events/LeaderboardRows.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/interface/Colors.h"
#include "game/race/modes/DChallenge.h"
#include "toolkit/widgets/CountryFlag.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(LeaderboardEntryEventsPanel);
REGISTER(LeaderboardPopupEntry);

void LeaderboardFlagRow::Declare(Declaration& d) {
  LeaderboardEntry::Declare(d);
  FIELD(rankBg);
  FIELD(flagImage);
}

// Shows rank, name, car and performance index. The player's row has texts in the accent colour, while the base class colours the
// background.
void LeaderboardFlagRow::SetUI() {
  static constexpr const char* medals[] = {"medal/gold", "medal/silver", "medal/bronze"};
  const bool hasMedal = rank >= 1 && rank <= 3;
  const Color textColor = opponentIsYou ? colors::Accent : colors::White;
  SetRankLabel();
  SetOpponentLabel();
  SetCarLabel();
  SetCarPI();
  rankBg->object->SetActive(hasMedal);
  if (hasMedal) rankBg->SetSprite(medals[rank - 1]);
  rankLabel->SetColor(hasMedal ? colors::Ink : textColor);
  opponentNameLabel->SetColor(textColor);
  // The short leaderboard on the panel lacks some of these labels.
  if (carNameLabel) carNameLabel->SetColor(colors::Quiet);
  if (piValueLabel) piValueLabel->SetColor(colors::Quiet);
  bg->SetAlpha(opponentIsYou ? 1 : .5f);
}

void LeaderboardFlagRow::SetFlag(const OpponentData& driver) {
  flagImage->SetSprite(CountryFlag(driver.CountryCode()));
  flagImage->object->SetActive(driver.UserID() != 0 || !driver.CountryCode().empty());  // a vacant rank has no flag
}
// Replaces Write of the base class, whose colours suit its own background.
void LeaderboardFlagRow::WriteScore(Ref<TextLabel> label, const std::string& text) const {
  label->SetText(text);
  label->SetColor(opponentIsYou ? colors::Accent : colors::White);
}

// ---- on the challenge's panel

void LeaderboardEntryEventsPanel::Declare(Declaration& d) {
  LeaderboardFlagRow::Declare(d);
  FIELD(piBox);
  FIELD(scoreLabel);
}

void LeaderboardEntryEventsPanel::Setup(const Opponent& driver, bool isTakedown) {
  LeaderboardEntry::Setup(driver);
  SetFlag(*driver);
  piBox->SetActive(HasCarPI());
  scoreLabel->object->SetActive(score > 0);
  WriteScore(scoreLabel, isTakedown ? PointsText() : DistanceText());
}

// ---- in the leaderboard popup

void LeaderboardPopupEntry::Declare(Declaration& d) {
  LeaderboardFlagRow::Declare(d);
  FIELD(piContainer);
  FIELD(scorePointsLabel);
  FIELD(scoreMetaLabel);
}

void LeaderboardPopupEntry::Setup(const Opponent& driver, Row<DGameMode> mode) {
  LeaderboardEntry::Setup(driver);
  SetFlag(*driver);
  piContainer->SetActive(HasCarPI());
  const auto* challenge = dynamic_cast<DChallenge*>(mode.Get());
  const bool isDistance = challenge && !challenge->IsTakedown();
  WriteScore(scorePointsLabel, isDistance ? DistanceText() : PointsText());
  scoreMetaLabel->object->SetActive(challenge);
  if (!challenge) return;
  const int64_t checkpointsOrTakedowns = std::max<int64_t>(metaData, 0);
  WriteScore(
      scoreMetaLabel, isDistance ? std::to_string(checkpointsOrTakedowns) : StringHelpers::TwoDigits(checkpointsOrTakedowns));
}
