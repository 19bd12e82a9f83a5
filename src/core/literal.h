#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/keyPlaces.h"
#include "core/table.h"

// Literal text: what configuration tables, layouts and saved tables are written in.
//
//   Name = "灵气", [7] = { 1, 2.5, true }, ["a key"] = 'text', "a value without key"  -- comment
//   Color = 0xFF8000
//
// Entries are parted by "," or ";". Values without a key take the places 1, 2, 3 ... in order. Text
// that breaks these rules raises an AssertError with file and line.

// The body of a literal, without its braces. Of a key given twice the later value counts.
Table ReadLiteral(std::string_view body);

// A whole file: the literal may stand in its braces, and after "return".
Table ReadLiteralFile(const std::string& text, std::string_view file);

// Reads literals in one pass. A richer language derives from it and answers for the words that
// plain literals do not know, reading on with the same steps.
class LiteralReader {
 public:
  // A place in a text. To return to it, the text has to be there still.
  struct Place {
    const char* at = nullptr;
    const char* end = nullptr;
    const char* lineAt = nullptr;  // some place whose line is known
    int line = 1;
    Name file;
  };

  LiteralReader() = default;
  LiteralReader(const LiteralReader&) = delete;
  LiteralReader& operator=(const LiteralReader&) = delete;
  virtual ~LiteralReader() = default;

  void Open(const std::string& text, std::string_view file);
  void Open(std::string&&, std::string_view) = delete;
  Table ReadBody();  // to the end of the text
  Table ReadFile();

  // What stands around a file's entries: perhaps a brace, whose place is given.
  const char* OpenFile();
  void CloseFile(const char* brace);

  // The steps below begin with the next character that is neither blank nor comment.
  char Peek();  // 0 at the end
  // Go past what is wanted if it is next.
  bool Take(char wanted);
  bool Take(std::string_view wanted);
  std::string_view TakeWord();  // empty if none is next
  void Expect(char wanted);     // fails if it is not next
  Value ReadValue();
  // Goes to the next entry's value and gives its key, nothing for a value without one. False at the
  // end of the table.
  bool NextEntry(bool first, Value& key);
  void CloseTable(const char* brace);  // `brace` is where the table began

  const Place& Here() const { return m_Here; }
  void MoveTo(const Place& place) { m_Here = place; }
  int LineOf(const char* at) { return LineIn(m_Here, at); }
  std::string PlaceOf(const char* at) { return PlaceIn(m_Here, at); }  // "file:line"
  // What a template makes is told where the outermost one is used.
  std::string MistakeAt(const char* at, const std::string& text);
  [[noreturn]] void Fail(const std::string& text) { FailAt(m_Here.at, text); }
  [[noreturn]] void FailAt(const char* at, const std::string& text);

  // Held while one level of nesting is read. Too many fail, before the stack runs out.
  class Level {
   public:
    explicit Level(LiteralReader& reader);
    ~Level() { --m_Reader.m_Depth; }

   private:
    LiteralReader& m_Reader;
  };

  // Held while the value of an entry is read, so that `places` learns where it stands.
  class Entry {
   public:
    Entry(LiteralReader& reader, const Value& key) : m_Places(reader.places) {
      if (m_Places) m_Places->Enter(key, reader.PlaceOfEntry());
    }
    ~Entry() {
      if (m_Places) m_Places->Leave();
    }

   private:
    KeyPlaces* m_Places;
  };
  KeyPlaces* places = nullptr;

 protected:
  // The value that an unknown word begins. The cursor is behind the word.
  virtual Value ReadWord(std::string_view word);
  virtual Value ReadOperand() { return ReadNumber(); }  // what "(" or "-" begins, but no number
  virtual Value ReadOn(Value value) { return value; }   // what follows the value of an entry
  virtual Value ReadKey();  // between "[" and "]"; false leaves the entry out
  // What stands between entries and is none itself; false if the word begins no such thing.
  virtual bool ReadDefinition(std::string_view /*word*/) { return false; }
  virtual void OnKeyTwice(const char* /*at*/, const Value& /*key*/) {}
  virtual void OnNumberedList(const Table& /*list*/) {}  // written with keys, as { [1] = x }

  Place m_Use;  // while a template is read: where the outermost one is used

  // An entry that has been read, of the innermost open table or a named one of those around it.
  const Value* FindEarlier(const Value& key) const;

 private:
  static int LineIn(Place& text, const char* at);
  static std::string PlaceIn(Place& text, const char* at);
  std::string PlaceOfEntry() { return m_Use.at ? PlaceIn(m_Use, m_Use.at) : PlaceOf(m_Here.at); }
  void SkipBlank();
  bool IsEnd() const { return m_Here.at == m_Here.end; }
  bool TakeSeparator() { return Take(',') || Take(';'); }
  double ReadNumber();
  Value ReadText();
  char ReadEscape(const char*& at);
  Table ReadEntries();

  Place m_Here;
  int m_Depth = 0;
  // Entries of the tables that are still open, the innermost last.
  std::vector<Value> m_List;
  std::size_t m_ListStart = 0;  // of the innermost
  std::vector<TableEntry> m_Named;
  std::vector<const char*> m_KeyAt;  // of each named entry
  std::string m_Text;                // a text with escapes
};
