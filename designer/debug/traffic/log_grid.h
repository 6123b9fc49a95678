// The traffic of a test run, a row for each request.
#pragma once

#include "designer/debug/panes/output_grid.h"
#include "designer/debug/server/access_log.h"

#include <QAbstractTableModel>
#include <QTimer>
#include <unordered_map>

// Its rows follow the records after a moment: the server waits for the window, which must not paint for each.
class AccessLogModel : public QAbstractTableModel {
public:
    AccessLogModel();

    const AccessLogs& Logs() const { return logs_; }
    std::shared_ptr<CAccessLog> Find(const std::string& id) const;
    void Add(std::shared_ptr<CAccessLog> log);
    void ShowChangesSoon(); // after a record has got its answer
    void Clear();

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : shownRows_; }
    int columnCount(const QModelIndex& = {}) const override { return 3; }
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

    size_t room = 256 << 20; // bytes, for all bodies together

private:
    void ShowChanges();
    void DropOldBodies();

    AccessLogs logs_;
    std::unordered_map<std::string, int> rows_; // by id
    int shownRows_ = 0;
    QTimer gathering_;
};

struct Services;

class CLogGrid : public COutputGrid {
public:
    CLogGrid(const Services& services, AccessLogModel& logs);

    void OnExport();

private:
    const Services& services_;
    AccessLogModel& logs_;
};
