#pragma once

class Features;

// The ways to select that the menu and the guided pages offer: each is a tool with a fixed setting.
enum class ProductToolMode {
  kPolygon,
  kPointer,
  kDotToDot,
  kFreehand,
  kRectangle,
  kOval,
  kSquare,
  kCircle,
  kByColor,
  kAlongEdges,
};

void SelectProductToolMode(ProductToolMode mode);
bool IsProductToolMode(ProductToolMode mode);

// The selection tools and the commands of the menu Select With.
void InstallSelectionTools(Features& features);
