#pragma once
#include <memory>
#include <string>
#include <vector>
#include "game/profile/server/DServerCall.h"

// Cars of the player that were withdrawn from the game, and the compensation that the player can claim for them.
class DeprecatedCarsData : public std::enable_shared_from_this<DeprecatedCarsData> {
 public:
  void Parse(const engine::Value& data);
  void Claim(const delegateLoaded& callback);  // fetches and shows the case with the compensation

  bool DataIsValid() const { return dataIsValid; }  // true if there is compensation to claim
  const std::string& PendingCaseID() const { return pendingCaseID; }
  int RefundValue() const { return refundValue; }                                            // cash
  const std::vector<std::string>& DeprecatedCarsList() const { return deprecatedCarsList; }  // ids of their models

 private:
  void OnCaseClaimed(Row<DServerCall> item, int error);
  std::string pendingCaseID;
  int refundValue = 0;
  std::vector<std::string> deprecatedCarsList;
  bool dataIsValid = false;
  delegateLoaded onClaimed;
};
