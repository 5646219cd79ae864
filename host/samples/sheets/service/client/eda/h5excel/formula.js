// Values of formulas such as =SUM(B2:B9)*1.19. See FormulaReader for what they may hold.
'use strict';

const has = (object, key) => Object.prototype.hasOwnProperty.call(object, key);

const columnName = index => (index < 26 ? '' : columnName(Math.floor(index / 26) - 1))
  + String.fromCharCode(65 + index % 26);

const placeOf = name => {
  const [, letters, row] = /^([A-Z]{1,3})(\d{1,6})$/.exec(name);
  return {column: [...letters].reduce((index, letter) => index * 26 + letter.charCodeAt(0) - 64, 0) - 1, row: row - 1};
};

class FormulaError extends Error {}

const toNumber = value => {
  const number = Number(value);
  if (Number.isNaN(number))
    throw new FormulaError('#VALUE!');
  return number;
};

const numbersIn = values => values.flat().filter(value => typeof value === 'number');

const formulaFunctions = {
  SUM: (...values) => numbersIn(values).reduce((sum, value) => sum + value, 0),
  COUNT: (...values) => numbersIn(values).length,
  MIN: (...values) => numbersIn(values).reduce((least, value) => Math.min(least, value), Infinity),
  MAX: (...values) => numbersIn(values).reduce((most, value) => Math.max(most, value), -Infinity),
  AVERAGE: (...values) => divide(formulaFunctions.SUM(...values), numbersIn(values).length),
  ROUND: (value, digits = 0) => Math.round(toNumber(value) * 10 ** digits) / 10 ** digits,
  IF: (condition, yes = true, no = false) => (condition ? yes : no),
};

const divide = (value, divisor) => {
  if (toNumber(divisor) === 0)
    throw new FormulaError('#DIV/0!');
  return toNumber(value) / divisor;
};

const operators = [ // the loosest first
  {'=': (a, b) => a === b, '<>': (a, b) => a !== b, '<=': (a, b) => a <= b, '>=': (a, b) => a >= b,
    '<': (a, b) => a < b, '>': (a, b) => a > b},
  {'&': (a, b) => `${a}${b}`},
  {'+': (a, b) => toNumber(a) + toNumber(b), '-': (a, b) => toNumber(a) - toNumber(b)},
  {'*': (a, b) => toNumber(a) * toNumber(b), '/': divide},
  {'^': (a, b) => toNumber(a) ** toNumber(b)},
];

// Numbers, "texts", cells, ranges, the functions and operators above, brackets.
class FormulaReader {
  // valueOf(name) gives the value of a cell: a number or a text.
  constructor(text, valueOf) {
    this.tokens = text.match(/"[^"]*"|\d+(\.\d+)?|\$?[A-Za-z]+\$?\d*|<>|<=|>=|\S/g) || [];
    this.valueOf = valueOf;
  }

  value() {
    const value = this.operation(0);
    if (this.tokens.length)
      throw new FormulaError('#ERROR!');
    return value;
  }

  take(token) {
    if (this.tokens[0] !== token)
      throw new FormulaError('#ERROR!');
    this.tokens.shift();
  }

  operation(level) {
    if (level === operators.length)
      return this.operand();
    let value = this.operation(level + 1);
    while (has(operators[level], this.tokens[0]))
      value = operators[level][this.tokens.shift()](value, this.operation(level + 1));
    return value;
  }

  operand() {
    const token = this.tokens.shift();
    if (token === undefined)
      throw new FormulaError('#ERROR!');
    if (token === '-')
      return -toNumber(this.operand());
    if (token === '(') {
      const value = this.operation(0);
      this.take(')');
      return value;
    }
    if (/^\d/.test(token))
      return Number(token);
    if (/^".*"$/.test(token))
      return token.slice(1, -1);

    const name = token.replace(/\$/g, '').toUpperCase();
    if (has(formulaFunctions, name))
      return formulaFunctions[name](...this.parameters());
    if (!/^[A-Z]{1,3}\d{1,6}$/.test(name))
      throw new FormulaError('#NAME?');
    if (this.tokens[0] !== ':')
      return this.valueOf(name);
    this.tokens.shift();
    return this.range(name, (this.tokens.shift() || '').replace(/\$/g, '').toUpperCase());
  }

  parameters() {
    const values = [];
    this.take('(');
    while (this.tokens[0] !== ')') {
      if (values.length)
        this.take(',');
      values.push(this.operation(0));
    }
    this.take(')');
    return values;
  }

  range(first, last) {
    if (!/^[A-Z]{1,3}\d{1,6}$/.test(last))
      throw new FormulaError('#ERROR!');
    const [from, to] = [placeOf(first), placeOf(last)];
    if ((to.row - from.row + 1) * (to.column - from.column + 1) > 10000)
      throw new FormulaError('#REF!');
    const values = [];
    for (let row = from.row; row <= to.row; ++row) {
      for (let column = from.column; column <= to.column; ++column)
        values.push(this.valueOf(columnName(column) + (row + 1)));
    }
    return values;
  }
}
