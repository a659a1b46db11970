/*
 * Defines the static event that tells badges such as AlertElement which alert changed.
 */
#include "ui/home/AlertsManager.h"

engine::Static<engine::Event<AlertType>> AlertsManager::OnAlertUpdated;
