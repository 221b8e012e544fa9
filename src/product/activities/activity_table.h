#pragma once

#include <span>

#include "product/activities/activity.h"

std::span<const ActivityRow> AllActivities();
// For a later folder, such as sources/, while it is installed: those that need more than their steps.
void DescribeActivities(std::vector<ActivityRow> rows);

// The one that this button starts. Null if there is none, or if on one of its steps no button would work.
const ActivityRow* FindOfferedActivity(ButtonNumber button);
