/*
 * Offers the edge lasso as an outline tool with three settings for how it finds edges. One table
 * ties each setting to its form field, its range and its place in the stored record, so the form
 * and the storage cannot drift apart. A press makes a tracker that gets the current settings,
 * after a check that the photo is large enough.
 */
#include "tools/edge_lasso/edge_lasso_tool.h"

#include <algorithm>

#include "codes/tools/base.h"
#include "codes/tools/edge_lasso.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "framework/dialogs/form.h"
#include "tools/base/tool_box.h"
#include "tools/edge_lasso/edge_lasso_tracker.h"
#include "tools/selection/selection_tools.h"

namespace {

struct EdgeOption {
  FourCharCode item;
  // A pointer to a member, so the table can be constant and still reach the settings of the tool
  // at hand.
  int EdgeSelectParameters::*value;
  NumberRange range;
};

// In the order in which they are stored.
constexpr EdgeOption kEdgeOptions[] = {{"edge"_code, &EdgeSelectParameters::edgeThreshold, {1, 100}},
                                       {"cool"_code, &EdgeSelectParameters::coolingThreshold, {5, 40}},
                                       {"brsh"_code, &EdgeSelectParameters::brushWidth, {1, 20}}};

class TEdgeLassoTool final : public TOutlineTool {
public:
  TEdgeLassoTool()
      : TOutlineTool({.id = ToolId::kEdgeLasso,
                      .code = "scis"_code,
                      .version = 2,
                      .name = kTextEdgeLassoTool,
                      .hint = kHintEdgeLasso,
                      .icon = kIconEdgeLassoTool,
                      .cursor = kCursorEdgeLasso,
                      .preciseCursor = kCursorPrecise,
                      .options = kViewEdgeLassoOptions},
                     kCmdEdgeLasso) {}

  void BindOptions(Form& form) override {
    // The base tool has options of its own; here, in the reset and in storage they are handled
    // before the three of this tool.
    TOutlineTool::BindOptions(form);
    for (const auto& [item, value, range] : kEdgeOptions)
      form.Number(item, parameters_.*value, {.range = range});
  }

  void ResetSettings() override {
    TOutlineTool::ResetSettings();
    parameters_ = {};
  }

private:
  std::unique_ptr<TTracker> NewTracker(TImageView& view, const TMouseSampleReader& start,
                                       SelectionRequest request) override {
    const LongPoint size = view.Document().GetBounds().Size();
    // The tracker divides the shorter side by kSmallestEdgeImage to limit its reduction, then
    // divides by that. A smaller photo would give a reduction of 0, so it has to be refused before
    // the tracker is made.
    if (std::min(size.v, size.h) < kSmallestEdgeImage)
      RaiseFailure(kErrTooSmallForEdges, FailureMessage::ForCommand(kCmdEdgeLasso));
    return std::make_unique<TEdgeLassoTracker>(view, start, request, parameters_);
  }

  void ExchangeSettings(FieldExchange& fields) override {
    TOutlineTool::ExchangeSettings(fields);
    // The table's order is the order in the record. Moving a row would make stored settings come
    // back in the wrong fields.
    for (const auto& [item, value, range] : kEdgeOptions)
      fields.Short(parameters_.*value, range.minimum, range.maximum);
    // The section has room for two more, which nothing reads.
    for (int16_t unused : {int16_t{2}, int16_t{600}}) fields.Short(unused);
  }

  EdgeSelectParameters parameters_;
};

}  // namespace

void InstallEdgeLasso(Features& features) {
  AddTool<TEdgeLassoTool>(features);
}
