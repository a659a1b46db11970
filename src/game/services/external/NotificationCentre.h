#pragma once
#include <memory>
#include <string>

// The device's notifications, which appear at their time even if the game isn't running. This platform only shows those that are
// due while the game runs, as a banner in its window.
class NotificationCentre {
 public:
  struct Notification {
    std::string title;
    std::string message;
    std::string channel;  // group of notifications that the player can switch off together, such as "garage"
  };

  virtual ~NotificationCentre() = default;
  virtual bool IsAllowed() const = 0;  // whether the player allows notifications in the device's settings
  virtual int Schedule(const Notification& notice, double delay) = 0;  // delay in s; returns the notification's id
  virtual void Cancel(int id) = 0;
  virtual void CancelAll() = 0;

  static NotificationCentre& Instance();
  static void SetInstance(std::shared_ptr<NotificationCentre> instance);  // replaces the instance until the game restarts
};
