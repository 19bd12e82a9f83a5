#include "record/feedbackRow.h"

#include "base/row/rowReader.h"

const RowTable<FeedbackRow> FeedbackRow::kTable("setting/feedback_cfg");

void FeedbackRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Content, Style);
  FIELDS(in, ChatShow);
}
