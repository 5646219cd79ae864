window.deck = {"slides": [
  {"index": 0, "showIndex": 1, "show": true, "title": "Volcanoes", "thmb": {"src": "1.svg"}, "note": {"text": "Welcome everybody. Ask who has seen a volcano."}},
  {"index": 1, "showIndex": 2, "show": true, "title": "What is a volcano?", "thmb": {"src": "2.svg"}, "note": {"text": "Let them guess first. Then show one line after the other."}},
  {"index": 2, "showIndex": 3, "show": true, "title": "Inside a volcano", "thmb": {"src": "3.svg"}, "note": {"text": "The chamber may lie 10 km deep.\nSay \"magma\" below the ground, \"lava\" above it."}},
  {"index": 3, "showIndex": 4, "show": true, "title": "Three shapes", "thmb": {"src": "4.svg"}, "note": {"text": "Shield: Hawaii. Cone: Mount Fuji. Caldera: Crater Lake."}},
  {"index": 4, "showIndex": 5, "show": true, "title": "Listen", "thmb": {"src": "5.svg"}, "note": {"text": "The class hears it too. Press again to stop."}},
  {"index": 5, "showIndex": 6, "show": true, "title": "Watch", "thmb": {"src": "6.svg"}, "note": {"text": "The film opens in a window of its own."}},
  {"index": 6, "showIndex": 0, "show": false, "title": "For the teacher", "thmb": {"src": "7.svg"}, "note": {"text": "Only the teacher sees this in the file."}},
  {"index": 7, "showIndex": 7, "show": true, "title": "Where they are", "thmb": {"src": "8.svg"}, "note": {"text": ""}},
  {"index": 8, "showIndex": 8, "show": true, "title": "Read more", "thmb": {"src": "9.svg"}, "note": {"text": "A page opens in class. It's in English: C:\\volcano isn't needed."}},
  {"index": 9, "showIndex": 9, "show": true, "title": "Questions", "thmb": {"src": "10.svg"}, "note": {"text": "Two minutes for each question."}},
  {"index": 10, "showIndex": 10, "show": true, "title": "Thank you", "thmb": {"src": "11.svg"}, "note": {"text": "Draw the volcano on the board together."}}
]};
