#include "ui/events/LeaderboardRows.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/interface/Colours.h"
#include "race/modes/DChallenge.h"
#include "ui/widgets/CountryFlag.h"
#include "ui/widgets/StringHelpers.h"

using namespace engine;

REGISTER(LeaderboardEntryEventsPanel);
REGISTER(LeaderboardPopupEntry);

void LeaderboardBoardRow::Declare(Declaration& d) {
  LeaderboardEntry::Declare(d);
  FIELD(rankBg);
  FIELD(flagImage);
}

void LeaderboardBoardRow::SetUI() {
  static constexpr const char* medals[] = {"medal/gold", "medal/silver", "medal/bronze"};
  const bool hasMedal = rank >= 1 && rank <= 3;
  const Colour own = opponentIsYou ? colours::Accent : colours::White;
  SetRankLabel();
  SetOpponentLabel();
  SetCarLabel();
  SetCarPI();
  rankBg->object->SetActive(hasMedal);
  if (hasMedal) rankBg->SetSprite(medals[rank - 1]);
  rankLabel->SetColor(hasMedal ? colours::Ink : own);
  opponentNameLabel->SetColor(own);
  if (carNameLabel) carNameLabel->SetColor(colours::Quiet);
  if (piValueLabel) piValueLabel->SetColor(colours::Quiet);
  bg->SetAlpha(opponentIsYou ? 1 : .5f);
}

void LeaderboardBoardRow::SetFlag(const OpponentData& driver) {
  flagImage->SetSprite(CountryFlag(driver.CountryCode()));
  flagImage->object->SetActive(driver.UserID() != 0 || !driver.CountryCode().empty());  // a place that waits for somebody has none
}
void LeaderboardBoardRow::WriteScore(Ref<TextLabel> label, const std::string& text) const {
  label->SetText(text);
  label->SetColor(opponentIsYou ? colours::Accent : colours::White);
}

// ---- beside the challenge

void LeaderboardEntryEventsPanel::Declare(Declaration& d) {
  LeaderboardBoardRow::Declare(d);
  FIELD(piBox);
  FIELD(scoreLabel);
}

void LeaderboardEntryEventsPanel::Setup(const Opponent& driver, bool isTakedown) {
  LeaderboardEntry::Setup(driver);
  SetFlag(*driver);
  piBox->SetActive(carPIValue > 0);
  scoreLabel->object->SetActive(score > 0);
  WriteScore(scoreLabel,
      isTakedown ? StringHelpers::FormatValueCommas(double(std::max<int64_t>(score, 0)))
                 : StringHelpers::FormatDistance(float(score), true, true));
}

// ---- the whole board

void LeaderboardPopupEntry::Declare(Declaration& d) {
  LeaderboardBoardRow::Declare(d);
  FIELD(piContainer);
  FIELD(scorePointsLabel);
  FIELD(scoreMetaLabel);
}

void LeaderboardPopupEntry::Setup(const Opponent& driver, Row<DGameMode> mode) {
  LeaderboardEntry::Setup(driver);
  SetFlag(*driver);
  piContainer->SetActive(carPIValue > 1);
  const auto* challenge = dynamic_cast<DChallenge*>(mode.Get());
  const bool isDistance = challenge && challenge->challengeType == DChallenge::eChallengeType::Distance;
  const int64_t meta = std::max<int64_t>(metaData, 0);
  WriteScore(scorePointsLabel,
      isDistance ? StringHelpers::FormatDistance(float(score), true, true)
                 : StringHelpers::FormatValueCommas(double(std::max<int64_t>(score, 0))));
  scoreMetaLabel->object->SetActive(challenge);
  WriteScore(scoreMetaLabel, isDistance ? std::to_string(meta) : StringHelpers::TwoDigits(meta));
}
