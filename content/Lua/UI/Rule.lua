-- Explains something by the text of that number.
function ShowInfo(id) Panel.Rich(words, nil, Common.GetDoc(id)) end
