#pragma once
#include <optional>
#include <string>
#include "engine/core/Value.h"

// The steps of reporting a race to the server, in order. Records and receipts store their numbers.
enum class SettlementStep { None, Result, Case, Cash };

// What is left to report about the last race: see RaceSettlement. The device stores one record for each player and server.
struct SettlementRecord {
  std::string call;                                // id of the server call for the result
  engine::Value results;                           // arguments of this call
  SettlementStep lastStep = SettlementStep::None;  // the last step that is done
  std::string versusMode;                          // id of the versus mode that gives a case; empty if no case must be requested
  int place = 0;                                   // the player's placement, from 1
  int cash = 0;                                    // amount that the results screen pays
  int attempts = 0;                                // number of attempts to send the outstanding steps

  const std::string& RaceID() const { return results["raceID"].AsText(); }  // the server's id of the race
  std::optional<SettlementStep> NextStep() const;                           // empty if nothing is left to report
  void MarkDone(SettlementStep step);                                       // also saves the record

  // The following functions affect the record of the current player on the current server.
  static std::optional<SettlementRecord> Load();  // empty if there is none
  void Save() const;                              // replaces the stored record
  static void Delete();
};
