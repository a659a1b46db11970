#pragma once
#include "engine/core/OrderedMap.h"
#include "game/race/takedowns/TakedownEvent.h"

// The player's takedown scores in a race: in total, by style, and by type of target.
class TakedownScores {
 public:
  struct ScoreData {
    int Count = 0;
    int Points = 0;
    int Cash = 0;
    int FuryCount = 0;  // number of takedowns in fury mode
  };
  using Styles = engine::OrderedMap<engine::Row<DTakedown>, ScoreData>;
  struct TargetScoreData {
    Styles StyleScores;
    int TotalCount = 0;
    int TotalPoints = 0;
    int TotalCash = 0;
    int FuryCount = 0;
    ScoreData& GetStyleScoreData(engine::Row<DTakedown> style) { return StyleScores[style]; }
  };

  void RecordTakedown(const TakedownEvent& event);
  void RecordFuryModeActivation() { ++mTotalFuryActivations; }
  // Both create the entry if it is missing, so they aren't const.
  TargetScoreData& GetTargetScoreData(TakedownTargetType type) { return mTargetScores[type]; }
  ScoreData& GetStyleScoreData(engine::Row<DTakedown> style) { return mStyleScores[style]; }

  const Styles& StyleScores() const { return mStyleScores; }
  const engine::OrderedMap<TakedownTargetType, TargetScoreData>& TargetScores() const { return mTargetScores; }
  int TotalFuryTakedownCount() const { return mTotalFuryTakedowns; }
  int TotalFuryModeAcivationCount() const { return mTotalFuryActivations; }
  int TotalPoints() const { return mTotalPoints; }
  int TotalCash() const { return mTotalCash; }
  int TotalStreaks() const { return mTotalStreakCount; }  // takedowns that continued a streak
  int TotalStreakPoints() const { return mTotalStreakPoints; }
  int TotalStreakCash() const { return mTotalStreakCash; }

  // ---- not called by the game yet
  int TotalTakedownCount() const { return mTotalTakedowns; }
  int TotalBasePoints() const { return mTotalBasePoints; }
  int TotalBonusPoints() const { return mTotalBonusPoints; }
  int BestStreakCount() const { return mBestStreakCount; }

 private:
  Styles mStyleScores;
  engine::OrderedMap<TakedownTargetType, TargetScoreData> mTargetScores;
  int mTotalTakedowns = 0;
  int mTotalFuryTakedowns = 0;
  int mTotalFuryActivations = 0;

  int mTotalStreakCount = 0;
  int mTotalStreakCash = 0;
  int mTotalStreakPoints = 0;
  int mBestStreakCount = 0;

  int mTotalBasePoints = 0;
  int mTotalBonusPoints = 0;
  int mTotalPoints = 0;
  int mTotalCash = 0;
};
