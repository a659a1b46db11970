/*
 * Adds each takedown by the player to three tallies: by style, by type of target, and in total.
 * The totals count a takedown once, but the styles count it once for each style it has, so their
 * sum can differ from the total.
 */
#include "game/race/takedowns/TakedownScores.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/vehicle/physics/DriftCar.h"

// Adds each style of the takedown to the scores.
static void RegisterStyles(TakedownScores::Styles& scores, const TakedownEvent& event, bool inFury) {
  for (const TakedownStyleData& style : event.TakedownStyles) {
    TakedownScores::ScoreData& score = scores[style.Type];
    ++score.Count;
    score.Points += style.Points;
    score.Cash += style.Cash;
    if (inFury) ++score.FuryCount;
  }
}

void TakedownScores::RecordTakedown(const TakedownEvent& event) {
  if (!event.SourceCar || !event.SourceCar->IsPlayer) return;
  const bool inFury = event.SourceCar->IsInFuryMode();
  RegisterStyles(mStyleScores, event, inFury);

  // Cars without this component count only in the totals and style scores.
  if (auto target = event.TargetCar->object->Get<KovraEngine::TakedownOpponentData>()) {
    TargetScoreData& score = GetTargetScoreData(target->TargetType);
    RegisterStyles(score.StyleScores, event, inFury);
    ++score.TotalCount;
    score.TotalPoints += event.TotalPoints();
    score.TotalCash += event.TotalCash;
    if (inFury) ++score.FuryCount;
  }

  ++mTotalTakedowns;
  if (inFury) ++mTotalFuryTakedowns;
  mTotalBasePoints += event.BasePoints;
  mTotalBonusPoints += event.BonusPoints;
  mTotalPoints += event.TotalPoints();
  mTotalCash += event.TotalCash;

  // StreakCount excludes the takedown itself: three in a row have 0, 1 and 2, which adds 2 here
  // and makes the best streak 2.
  if (event.StreakCount > 0) ++mTotalStreakCount;
  mTotalStreakPoints += event.StreakPoints;
  mTotalStreakCash += event.StreakCash;
  mBestStreakCount = std::max(mBestStreakCount, event.StreakCount);
}
