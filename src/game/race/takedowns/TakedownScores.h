#pragma once
#include "engine/core/OrderedMap.h"
#include "game/race/takedowns/TakedownEvent.h"

// The player's takedown scores in a race: in total, by style, and by type of target.
class TakedownScores {
 public:
  struct ScoreData {
    int Count = 0, Points = 0, Cash = 0, FuryCount = 0;  // FuryCount: while in fury mode
  };
  using Styles = engine::OrderedMap<engine::Row<DTakedown>, ScoreData>;
  struct TargetScoreData {
    Styles StyleScores;
    int TotalCount = 0, TotalPoints = 0, TotalCash = 0, FuryCount = 0;
    ScoreData& GetStyleScoreData(engine::Row<DTakedown> style) { return StyleScores[style]; }
  };

  void RecordTakedown(const TakedownEvent& event);
  void RecordFuryModeActivation() { ++mTotalFuryActivations; }
  TargetScoreData& GetTargetScoreData(TakedownTargetType type) { return mTargetScores[type]; }  // creates missing entries
  ScoreData& GetStyleScoreData(engine::Row<DTakedown> style) { return mStyleScores[style]; }

  const Styles& StyleScores() const { return mStyleScores; }
  const engine::OrderedMap<TakedownTargetType, TargetScoreData>& TargetScores() const { return mTargetScores; }
  int TotalTakedownCount() const { return mTotalTakedowns; }
  int TotalFuryTakedownCount() const { return mTotalFuryTakedowns; }
  int TotalFuryModeAcivationCount() const { return mTotalFuryActivations; }
  int TotalBasePoints() const { return mTotalBasePoints; }
  int TotalBonusPoints() const { return mTotalBonusPoints; }
  int TotalPoints() const { return mTotalPoints; }
  int TotalCash() const { return mTotalCash; }
  int TotalStreaks() const { return mTotalStreakCount; }  // takedowns that continued a streak
  int TotalStreakPoints() const { return mTotalStreakPoints; }
  int TotalStreakCash() const { return mTotalStreakCash; }
  int BestStreakCount() const { return mBestStreakCount; }

 private:
  Styles mStyleScores;
  engine::OrderedMap<TakedownTargetType, TargetScoreData> mTargetScores;
  int mTotalTakedowns = 0, mTotalFuryTakedowns = 0, mTotalFuryActivations = 0;
  int mTotalStreakCount = 0, mTotalStreakCash = 0, mTotalStreakPoints = 0, mBestStreakCount = 0;
  int mTotalBasePoints = 0, mTotalBonusPoints = 0, mTotalPoints = 0, mTotalCash = 0;
};
