#pragma once

#include <vector>

#include "product/activities/activity.h"

// Flyers, frames, labels and all else that is one design of a folder, and photos in it.
std::vector<ActivityRow> TemplateActivities();
