#include "app/Classes/Framework/QWTableViewCellController+QVD.h"

CGFloat rowHeight(const QWTableViewCellController& row) { return row.size().height; }
void setRowHeight(QWTableViewCellController& row, CGFloat height) { row.setSize({320, height}); }

bool isEditable(const QWTableViewCellController& row) { return row.flags() & QWItemViewFlagEditable; }
bool isRemovable(const QWTableViewCellController& row) { return row.flags() & QWItemViewFlagRemovable; }
bool isMovable(const QWTableViewCellController& row) { return row.flags() & QWItemViewFlagMovable; }

static uint64_t noFlags(Class&, const Object&, const Dictionary&) { return QWItemViewFlagNone; }
static void ignoreRotation(QWTableViewCellController&, const Ref<QWUITableViewCell>&, const Dictionary&, bool) {}

[[maybe_unused]] static const bool known = QWTableViewCellController::theClass().extend(
    {property<rowKey>(), property<controllerQVDStyle>(), flagsForObjectWithParams.implementedBy<noFlags>(),
     rotateCellWithParamsAnimated.implementedBy<ignoreRotation>()});
