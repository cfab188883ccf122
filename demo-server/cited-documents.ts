/** The documents that US examiners cite in the demo. Their inventors and owners are invented. */

/** Number | first inventor | date of publication | owner */
const documents = `
US20230068104A1 | Hartwell | 2023-03-02 | Norvale Instruments, Inc.
US20240258608A1 | Solvang | 2024-08-01 | Pellworm Industries, Ltd.
US20190123456A1 | Alder | 2019-01-03 | Norvale Instruments, Inc.
US10234567B2 | Birch | 2019-06-04 | Halden Systems LLC
US20150234567A1 | Cole | 2015-11-05 | Brightwater Labs, Inc.
US20210149754A1 | Dunn | 2021-04-01 | Osterfield GmbH
US9876543B1 | Frost | 2018-09-04 | Pellworm Industries, Ltd.
US20180316707A1 | Grove | 2018-02-01 | Quarry Lane Research Corp.
WO2018111111A1 | Hale | 2018-07-03
EP2345678B1 | Ives | 2012-12-04 | Norvale Instruments, Inc.
JP2009123456A1 | Kerr | 2009-05-05 | Halden Systems LLC
US20220045381A1 | Lind | 2022-10-06 | Brightwater Labs, Inc.
US11678901B2 | Quill | 2023-03-07 | Osterfield GmbH
US20160098765A1 | Nolan | 2016-08-04 | Pellworm Industries, Ltd.
US6020892A | Oakes | 2000-01-04 | Quarry Lane Research Corp.
US20080123987A1 | Pryce | 2008-06-05
US6653990B2 | Rowan | 2003-11-04 | Norvale Instruments, Inc.
US20050287913A1 | Thorne | 2005-04-07 | Halden Systems LLC
US11045678B2 | Marsh | 2021-06-29 | Osterfield GmbH
US4200222A | Vane | 1980-09-02 | Brightwater Labs, Inc.
US5171590A | Wren | 1992-02-04 | Osterfield GmbH
US4344969A | Yates | 1982-07-06 | Pellworm Industries, Ltd.
US20030012861A1 | Abbey | 2003-12-04 | Quarry Lane Research Corp.
USD654321S | Bell | 2012-05-01
US20230284858A1 | Carver | 2023-10-05 | Norvale Instruments, Inc.
WO2022010684A1 | Drake | 2022-03-01 | Halden Systems LLC
US20200123456A1 | Kim | 2020-08-06 | Brightwater Labs, Inc.
US20210456789A1 | Kim | 2021-01-07 | Osterfield GmbH
US20190333444A1 | Garland | 2019-06-06 | Pellworm Industries, Ltd.
CN109123456A1 | Heath | 2018-11-06 | Quarry Lane Research Corp.
US8765432B2 | Knoll | 2014-04-01
US20170099887A1 | Lowe | 2017-09-07 | Norvale Instruments, Inc.
US7654321B2 | Moor | 2010-02-02 | Halden Systems LLC
US20140076522A1 | North | 2014-07-03 | Brightwater Labs, Inc.
GB2345678A1 | Onslow | 2000-12-05 | Osterfield GmbH
US6789012B2 | Perrin | 2004-05-04 | Pellworm Industries, Ltd.
`;

/** "US 2019/0123456 A1", "US 10,234,567 B2" */
function prettyNumber(docId: string): string {
  // The middle group takes everything up to the last digit before the kind code: "US20230068104A1"
  // gives US, 20230068104 and A1, and "USD654321S" gives US, D654321 and S. A number of another
  // shape makes `exec` return null, and the destructuring then throws while the module loads.
  const [, country, digits = '', kind] = /^([A-Z]{2})(\w*\d)([A-Z]\d?)$/.exec(docId)!;
  // US publications have a year and seven digits, eleven in all, while the patents listed have
  // eight characters at most.
  const isPublication = country === 'WO' || (country === 'US' && digits.length > 8);
  // A publication is split after its year: 2018111111 becomes 2018/111111. A US patent gets commas
  // from the right, 6020892 becoming 6,020,892. The lookbehind wants a digit before each comma, so
  // D654321 becomes D654,321 and not D,654,321. Numbers of other countries stay as they are.
  const number = isPublication
    ? `${digits.slice(0, 4)}/${digits.slice(4)}`
    : country === 'US'
      ? digits.replace(/(?<=\d)(?=(?:\d{3})+$)/g, ',')
      : digits;
  return `${country} ${number} ${kind}`;
}

/** By the number that is asked for, without kind code. */
export const citedDocuments: Readonly<Record<string, Readonly<Record<string, string>>>> = Object.fromEntries(
  documents
    .trim()
    .split('\n')
    .map((line) => {
      // A line may end after the date; the owner is then an empty string, as for the document of
      // 2018-07-03.
      const [docId = '', firstInventor = '', publicationDate = '', assignee = ''] = line.split(' | ');
      const record = { docId, prettyDocId: prettyNumber(docId), firstInventor, assignee, countryCode: docId.slice(0, 2), publicationDate };
      // The key loses only the letter at the end and the digit that may follow it: "US10234567B2"
      // is found as "US10234567", "US6020892A" as "US6020892". Two lines that differ only in the
      // kind code would share a key, and the later one would win.
      return [docId.replace(/[A-Z]\d?$/, ''), record];
    }),
);
