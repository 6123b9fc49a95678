#include "engine/io/formats/csv_text.h"

#include <algorithm>

CsvTokenizer::Token CsvTokenizer::NextToken() {
    memory_.Grow();
    field_.clear();
    if (at_ == text_.size()) return End;
    switch (text_[at_]) {
    case '\r':
    case '\n': return SkipLineEnd(), LineEnd;
    case ',': return at_++, Separator;
    case '"': return ReadQuoted(), Field;
    default: return ReadUnquoted(), Field;
    }
}

CsvTokenizer::Token CsvTokenizer::NextTokenAfterTabs() {
    SkipAny("\t");
    return NextToken();
}

void CsvTokenizer::SkipLine() {
    at_ = std::min(text_.find_first_of("\r\n", at_), text_.size());
    if (at_ < text_.size()) SkipLineEnd();
}

void CsvTokenizer::SkipAny(std::string_view characters) {
    at_ = std::min(text_.find_first_not_of(characters, at_), text_.size());
}

void CsvTokenizer::SkipLineEnd() {
    at_ += text_.substr(at_, 2) == "\r\n" ? 2 : 1;
}

// A text that ends before the closing quote ends the field too.
void CsvTokenizer::ReadQuoted() {
    for (at_++; at_ < text_.size(); at_++) {
        const size_t quote = std::min(text_.find('"', at_), text_.size());
        field_ += text_.substr(at_, quote - at_);
        at_ = quote;
        if (text_.substr(at_, 2) != "\"\"") break;
        field_ += '"';
        at_++;
    }
    if (at_ < text_.size()) at_++;
    SkipAny(" \t");
}

void CsvTokenizer::ReadUnquoted() {
    const size_t start = at_;
    bool hasQuotes = false;
    for (; at_ < text_.size(); at_++) {
        const char c = text_[at_];
        if (c == ',' || c == '\r' || c == '\n') break;
        hasQuotes |= c == '"';
    }
    field_ = text_.substr(start, at_ - start);
    if (!hasQuotes) return;
    for (size_t quotes = 0; (quotes = field_.find("\"\"", quotes)) != field_.npos; quotes++)
        field_.erase(quotes, 1);
}

CsvLine ReadCsvRow(CsvTokenizer& tokens, CsvCells& cells) {
    CsvTokenizer::Token token = tokens.NextTokenAfterTabs();
    if (token == CsvTokenizer::End) return CsvLine::End;
    for (;;) {
        if (token == CsvTokenizer::Field) {
            cells.Append(tokens.Text());
            token = tokens.NextToken();
        } else {
            cells.Append();
        }
        if (token == CsvTokenizer::Field) return CsvLine::Wrong;
        if (token != CsvTokenizer::Separator) return CsvLine::Row;
        token = tokens.NextToken();
        if (token == CsvTokenizer::End) return CsvLine::Row;
    }
}

// The reader passes over tabs in front of a row, so a cell that begins with one is quoted there.
void AppendCsvRow(std::string& text, const CsvCells& cells) {
    for (size_t i = 0; i < cells.size(); i++) {
        const std::string_view cell = cells[i];
        if (i > 0) text += ',';
        const bool isQuoted =
            cell.find_first_of("\",\r\n") != cell.npos || (i == 0 && cell.starts_with('\t'));
        if (!isQuoted) {
            text += cell;
            continue;
        }
        text += '"';
        for (const char c : cell) text.append(c == '"' ? 2 : 1, c);
        text += '"';
    }
    text += '\n';
}
