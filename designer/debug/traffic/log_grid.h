// The traffic of a test run, a row for each request.
#pragma once

#include "designer/debug/panes/output_grid.h"
#include "designer/debug/server/access_log.h"

#include <QAbstractTableModel>

class AccessLogModel : public QAbstractTableModel {
public:
    const AccessLogs& Logs() const { return logs_; }
    std::shared_ptr<CAccessLog> Find(const std::string& id) const;
    void Add(std::shared_ptr<CAccessLog> log);
    void UpdateAccessLogRow(const CAccessLog& log);
    void Clear();

    int rowCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : int(logs_.size());
    }
    int columnCount(const QModelIndex& = {}) const override { return 2; }
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

private:
    AccessLogs logs_;
    std::unordered_map<std::string, int> rows_; // by id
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
